import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../foundation/kit/Icon';
import { IconButton } from '../foundation/kit/IconButton';
import { Text } from '../foundation/kit/Text';
import { num } from '../foundation/texts/numbers';
import { colors, radius, type } from '../foundation/look/tokens';
import { useInsets } from '../foundation/look/useInsets';
import { channelOf, type Chat } from './chatRecords';
import { chatStatusLine, customerName } from './chats/chatList';
import { ChatFace } from './chats/ChatListItem';

type Props = {
  chat: Chat;
  onBack: () => void;
  onProfile: () => void;
  onSearch: () => void;
  onMenu: () => void;
};

/** Top of a chat, with the customer's name, the chat's state and the buttons. */
export function ChatHeader({ chat, onBack, onProfile, onSearch, onMenu }: Props) {
  const insets = useInsets();
  const channel = channelOf(chat);
  const name = customerName(chat);
  const isOpen = num(chat.is_window_active) === 1 && channel.key !== 'instagram';
  return (
    <View style={[styles.bar, { paddingTop: insets.top + 8 }]}>
      <IconButton
        icon="arrow-left"
        label="Back to chats"
        size={40}
        background="transparent"
        onPress={onBack}
      />
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`Customer profile, ${name}, ${chatStatusLine(chat)}`}
        onPress={onProfile}
        style={({ pressed }) => [styles.profile, pressed && { opacity: 0.7 }]}
      >
        <ChatFace chat={chat} size={36} name={chat.name || chat.wa_name || chat.wa_id} />
        <View style={styles.texts}>
          <View style={styles.line}>
            <Text numberOfLines={1} style={styles.name}>
              {name}
            </Text>
            {channel.key === 'instagram' && <Icon name={channel.icon} size={14} color={channel.color} />}
            {channel.key === 'website' && <Text style={styles.web}>Web</Text>}
          </View>
          <Text numberOfLines={2} style={[styles.facts, isOpen && styles.open]}>
            {chatStatusLine(chat)}
          </Text>
        </View>
      </Pressable>
      <IconButton
        icon="search"
        label="Search in chat"
        size={40}
        background="transparent"
        onPress={onSearch}
      />
      <IconButton
        icon="more-vertical"
        label="More options"
        size={40}
        background="transparent"
        onPress={onMenu}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: 6,
    paddingBottom: 8,
    backgroundColor: colors.surface,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  profile: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 8 },
  texts: { flex: 1 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  name: { flexShrink: 1, ...type.heading, color: colors.text },
  web: {
    flexShrink: 0,
    paddingHorizontal: 6,
    borderRadius: radius.xs,
    overflow: 'hidden',
    ...type.badge,
    color: colors.primary,
    backgroundColor: colors.primarySoft,
  },
  facts: { ...type.label, color: colors.textMuted },
  open: { color: colors.successStrong },
});
