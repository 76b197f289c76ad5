import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { listRow } from '../../foundation/look/formStyles';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { Icon } from '../../foundation/kit/Icon';
import { useToday } from '../../foundation/data/useToday';
import { LongList } from '../../foundation/kit/LongList';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { joinWithDots } from '../../foundation/texts/text';
import { colors, FLOATING_BUTTON_SPACE, type } from '../../foundation/look/tokens';
import type { Party } from '../../parties/partyRecords';
import { type Chat, getAvatarColor } from '../chatRecords';
import { chatRowKey, partiesWithoutChat, whatsAppIdOfParty, withCountryCode } from './chatList';
import { ChatListItem } from './ChatListItem';
import { avatarInitial } from './chatPreview';

type Props = {
  /** Trimmed search text. */
  query: string;
  chats: readonly Chat[];
  contacts: readonly Party[];
  searchingContacts: boolean;
  /** Whether the search for customers failed. */
  hasFailed: boolean;
  /** Hides the message that nothing was found, because the page already offers to use the typed number. */
  hideEmpty: boolean;
  onOpenChat: (chat: Chat) => void;
  onLongPressChat?: (chat: Chat) => void;
  onOpenContact: (party: Party) => void;
  onAddContact: () => void;
};

type Row = { heading: string; count: number; busy?: boolean } | { chat: Chat } | { party: Party };

const MAX_CHATS = 60;

const keyOf = (row: Row): string =>
  'heading' in row ? row.heading : 'chat' in row ? chatRowKey(row.chat) : `party ${row.party.id}`;

const estimatedHeight = (row: Row): number => ('heading' in row ? 26 : 70);

/** Search results: first the chats, then the customers without a chat. */
export function InboxSearchResults({
  query,
  chats,
  contacts,
  searchingContacts,
  hasFailed,
  hideEmpty,
  onOpenChat,
  onLongPressChat,
  onOpenContact,
  onAddContact,
}: Props) {
  const today = useToday();
  const customersWithoutChat = partiesWithoutChat(contacts, chats);
  const rows: Row[] = [];
  if (chats.length)
    rows.push(
      { heading: 'Chats', count: chats.length },
      ...chats.slice(0, MAX_CHATS).map((chat) => ({ chat })),
    );
  if (customersWithoutChat.length || searchingContacts)
    rows.push(
      { heading: 'Customers', count: customersWithoutChat.length, busy: searchingContacts },
      ...customersWithoutChat.map((party) => ({ party })),
    );
  else if (hasFailed) rows.push({ heading: 'Customers could not be searched', count: 0 });

  const renderRow = (row: Row) =>
    'heading' in row ? (
      <Heading {...row} />
    ) : 'chat' in row ? (
      <ChatListItem chat={row.chat} today={today} onPress={onOpenChat} onLongPress={onLongPressChat} />
    ) : (
      <CustomerRow party={row.party} onPress={onOpenContact} />
    );
  return (
    <LongList
      items={rows}
      keyOf={keyOf}
      estimateHeight={estimatedHeight}
      renderItem={renderRow}
      scrollToTopKey={query}
      spaceBelow={FLOATING_BUTTON_SPACE}
      empty={
        !hideEmpty && (
          <View style={styles.nothing}>
            <EmptyState
              icon="search"
              title="No chats or customers found"
              text={`Nothing matches "${query}".`}
            />
            <SoftButton icon="user-plus" text="Add New Customer" onPress={onAddContact} />
          </View>
        )
      }
    />
  );
}

const Heading = ({ heading, count, busy }: { heading: string; count: number; busy?: boolean }) => (
  <View style={styles.heading}>
    <Text accessibilityRole="header" style={styles.title}>
      {count ? `${heading} · ${count}` : heading}
    </Text>
    {busy && <ActivityIndicator size="small" color={colors.textMuted} />}
  </View>
);

function dueOf({ creditBalance }: Party): { text: string; color: string } | null {
  const amount = Math.round(Math.abs(creditBalance));
  if (!amount) return null;
  return creditBalance > 0
    ? { text: `Due ${rupees(amount)}`, color: colors.danger }
    : { text: `Advance ${rupees(amount)}`, color: colors.successStrong };
}

function CustomerRow({ party, onPress }: { party: Party; onPress: (party: Party) => void }) {
  const { name, mobile, city } = party;
  const due = dueOf(party);
  const contact = joinWithDots(mobile ? withCountryCode(mobile) : 'No number', city);
  const hasChat = !!whatsAppIdOfParty(party);
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={['Write to', name, contact, due?.text].filter(Boolean).join(', ')}
      aria-disabled={!hasChat}
      disabled={!hasChat}
      onPress={() => onPress(party)}
      style={({ pressed }) => [listRow, pressed && styles.pressed]}
    >
      <View style={[styles.face, { backgroundColor: getAvatarColor(name) }]}>
        <Text style={styles.initial}>{name.trim() ? avatarInitial(name) : '?'}</Text>
      </View>
      <View style={styles.words}>
        <Text numberOfLines={1} style={styles.name}>
          {name}
        </Text>
        <Text numberOfLines={1} style={styles.contact}>
          {contact}
          {due && <Text style={{ color: due.color }}> · {due.text}</Text>}
        </Text>
      </View>
      {hasChat && <Icon name="message-circle" size={19} color={colors.coGreenStrong} />}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  nothing: { alignItems: 'center' },
  heading: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 26, paddingLeft: 6 },
  title: { ...type.button, color: colors.textMuted },
  pressed: { backgroundColor: colors.surfaceMuted },
  face: { width: 40, height: 40, borderRadius: 20, alignItems: 'center', justifyContent: 'center' },
  initial: { ...type.title, color: colors.white },
  words: { flex: 1, gap: 1 },
  name: { ...type.heading, color: colors.text },
  contact: { ...type.textSmall, color: colors.textMuted },
});
