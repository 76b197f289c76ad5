/*
 * Shows who wrote the message being replied to and one line of its content, next to a button that
 * cancels the reply. It holds no state, so the parent has to take it away when `onCancel` is
 * called.
 */
import { StyleSheet, View } from 'react-native';
import { IconButton } from '../../foundation/kit/IconButton';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { type ChatMessage, readable } from '../chatRecords';
import { chatColors } from './bubbleLook';
import { lookupTable } from '../../foundation/texts/lookupTable';

type Props = { message: ChatMessage; onCancel: () => void };

/**
 * Used if `readable` gives no text. An image then shows "📷 Photo", while a type without an entry,
 * such as "video", becomes "Media".
 */
const WITHOUT_TEXT: Record<string, string | undefined> = lookupTable({
  image: '📷 Photo',
  document: '📄 Document',
});

/** The message that is being replied to, shown above the text field. */
export const ReplyPreview = ({ message, onCancel }: Props) => (
  <View style={styles.strip}>
    <View style={styles.words}>
      <Text style={styles.sender}>{message.direction === 'outgoing' ? 'You' : 'Customer'}</Text>
      <Text numberOfLines={1} style={styles.text}>
        {readable(message.message) || (WITHOUT_TEXT[message.msg_type] ?? 'Media')}
      </Text>
    </View>
    <IconButton icon="x" label="Cancel reply" size={32} background="transparent" onPress={onCancel} />
  </View>
);

/**
 * `words` takes the width that the button leaves, so a long message is cut to one line instead of
 * pushing the button out.
 */
const styles = StyleSheet.create({
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    marginBottom: 6,
    paddingRight: 4,
    borderLeftWidth: 4,
    borderLeftColor: chatColors.green,
    borderRadius: radius.field,
    backgroundColor: colors.surface,
  },
  words: { flex: 1, paddingHorizontal: 10, paddingVertical: 6 },
  sender: { ...type.tag, color: chatColors.green },
  text: { ...type.textSmall, color: colors.textSecondary },
});
