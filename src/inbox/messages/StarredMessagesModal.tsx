/*
 * Lists the starred messages of the open chat in a sheet, where each can be unstarred or its media
 * opened. The stars are kept by the parent: this code filters the messages it is given by their
 * star keys and reports taps back. After an unstar, a row disappears once the parent passes a new
 * `starredIds`.
 */
import { FlatList, Pressable, StyleSheet, View } from 'react-native';
import { centeredColumn, panel } from '../../foundation/look/formStyles';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { IconButton } from '../../foundation/kit/IconButton';
import { PageSheet } from '../../foundation/kit/PageSheet';
import { Text } from '../../foundation/kit/Text';
import { colors, SCREEN_X, type } from '../../foundation/look/tokens';
import { type ChatMessage, formatWhatsAppTime, readable } from '../chatRecords';
import type { MediaPreviewItem } from './mediaPreview';
import { sharedMediaItem } from './sharedMedia';
import { starKeyOf } from './useStars';

type Props = {
  visible: boolean;
  /** All messages of the open chat. */
  messages: readonly ChatMessage[];
  /**
   * Must hold the same values that `starKeyOf` returns, because they are compared strictly,
   * without turning numbers into strings.
   */
  starredIds: readonly (number | string)[];
  onUnstar: (message: ChatMessage) => void;
  onMediaPress: (item: MediaPreviewItem) => void;
  onClose: () => void;
};

export function StarredMessagesModal({
  visible,
  messages,
  starredIds,
  onUnstar,
  onMediaPress,
  onClose,
}: Props) {
  // A hidden sheet skips the filtering. Messages keep the order of `messages`, and a key without a
  // loaded message is not counted: with keys 7 and 9 but just message 7 at hand, the subtitle says
  // "1 saved message".
  const starred = visible ? messages.filter((message) => starredIds.includes(starKeyOf(message))) : [];
  return (
    <PageSheet
      closable
      visible={visible}
      title="⭐ Starred Messages"
      subtitle={`${starred.length} saved ${starred.length === 1 ? 'message' : 'messages'}`}
      onBack={onClose}
    >
      <FlatList
        data={starred}
        keyExtractor={(message) => String(starKeyOf(message))}
        contentContainerStyle={styles.list}
        ListEmptyComponent={
          <EmptyState
            icon="star"
            title="No starred messages"
            text="Long-press any message in the chat to star and save it here."
          />
        }
        renderItem={({ item }) => (
          <StarredMessage message={item} onUnstar={() => onUnstar(item)} onMediaPress={onMediaPress} />
        )}
      />
    </PageSheet>
  );
}

/**
 * `onUnstar` takes no argument here, since the list has already bound it to the row's message.
 */
type RowProps = Pick<Props, 'onMediaPress'> & { message: ChatMessage; onUnstar: () => void };

/**
 * A message without readable text shows its type in brackets, for example "[audio]", or "[Media]"
 * if the type is empty too.
 */
function StarredMessage({ message, onUnstar, onMediaPress }: RowProps) {
  const isOurs = message.direction === 'outgoing';
  // Decides whether the row can be tapped. Without a media item the Pressable is disabled and has
  // no button role, so screen readers do not announce an action; the star button beside it still
  // works.
  const media = sharedMediaItem(message);
  return (
    <View style={[panel, styles.row]}>
      <Pressable
        accessibilityRole={media ? 'button' : undefined}
        disabled={!media}
        onPress={() => media && onMediaPress(media)}
        style={styles.texts}
      >
        <Text style={[styles.sender, { color: isOurs ? colors.primary : colors.successStrong }]}>
          {isOurs ? 'You' : 'Customer'}
        </Text>
        <Text style={styles.text}>{readable(message.message) || `[${message.msg_type || 'Media'}]`}</Text>
        <Text style={styles.time}>{formatWhatsAppTime(message.created_at)}</Text>
      </Pressable>
      <IconButton
        icon="star"
        label="Unstar message"
        size={36}
        color={colors.warning}
        background={colors.warningSoft}
        onPress={onUnstar}
      />
    </View>
  );
}

/**
 * `texts` fills the row up to the star button, and the time is pushed to its right edge.
 */
const styles = StyleSheet.create({
  list: { ...centeredColumn(640), gap: 10, padding: SCREEN_X },
  row: { flexDirection: 'row', alignItems: 'flex-start', gap: 10, padding: 12 },
  texts: { flex: 1, gap: 2 },
  sender: type.tag,
  text: { ...type.text, color: colors.text },
  time: { alignSelf: 'flex-end', ...type.label, color: colors.textMuted },
});
