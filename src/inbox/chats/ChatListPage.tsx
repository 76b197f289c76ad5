import { useDeferredValue, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { IconButton } from '../../foundation/kit/IconButton';
import { KeyboardShell } from '../../foundation/kit/KeyboardShell';
import { UnloadedState } from '../../foundation/kit/LoadState';
import { useToday } from '../../foundation/data/useToday';
import { LongList } from '../../foundation/kit/LongList';
import { OutdatedStrip } from '../../foundation/kit/OutdatedStrip';
import { MoneyHeader } from '../../foundation/kit/MoneyHeader';
import { RefreshButton } from '../../foundation/kit/RefreshButton';
import { SearchInput } from '../../foundation/kit/SearchInput';
import { colors, FLOATING_ROOM, SCREEN_X } from '../../foundation/look/tokens';
import { readMobile, valueOr } from '../../foundation/texts/typed';
import { digitsOf } from '../../foundation/texts/mobile';
import type { Navigate } from '../../pages/pages';
import { UserAvatarBtn } from '../../pages/UserAvatarBtn';
import { Banner } from '../Banner';
import { type Channel, CHANNELS } from '../channels';
import { type Chat, channelOf } from '../chatRecords';
import { ChannelTabs } from './ChannelTabs';
import { chatRowKey, countChannels, emptyChat, findChats, numberIn, whatsAppOf } from './chatList';
import { ChatListItem } from './ChatListItem';
import { InboxSearchResults } from './InboxSearchResults';
import { useFoundCustomers } from './useFoundCustomers';

type Props = {
  /** Null until loaded. */
  chats: readonly Chat[] | null;
  /** Why the last load failed; empty if it did not. */
  problem: string;
  refreshing: boolean;
  onRefresh: () => void;
  search: string;
  onSearch: (text: string) => void;
  onOpen: (chat: Chat) => void;
  /** Only given to users who may delete chats. */
  onDelete?: (chat: Chat) => void;
  onNewChat: () => void;
  /** Called with the number typed into the search. */
  onAddContact: (phone: string) => void;
  onNavigate?: Navigate;
};

const NO_CHATS: readonly Chat[] = [];

/** The list of chats, with a search for chats and customers. */
export function ChatListPage({
  chats,
  problem,
  refreshing,
  onRefresh,
  search,
  onSearch,
  onOpen,
  onDelete,
  onNewChat,
  onAddContact,
  onNavigate,
}: Props) {
  const [tab, setTab] = useState<Channel>('whatsapp');
  // Deferred, so that a tap or keystroke shows at once and the long list follows.
  const deferredTab = useDeferredValue(tab);
  const deferredSearch = useDeferredValue(search).trim();
  const { results: customers, problem: customerProblem, isSearching } = useFoundCustomers(search);

  const all = chats ?? NO_CHATS;
  const counts = countChannels(all);
  const { label } = CHANNELS.find(({ key }) => key === tab)!;
  const { empty } = CHANNELS.find(({ key }) => key === deferredTab)!;
  const { all: count, unread } = counts[tab];
  const mobile = valueOr(readMobile(search), '');
  const number = numberIn(search);
  const today = useToday();
  const renderChat = (chat: Chat) => (
    <ChatListItem chat={chat} today={today} onPress={onOpen} onLongPress={onDelete} />
  );

  return (
    <KeyboardShell style={styles.page}>
      <MoneyHeader
        title="WhatsApp"
        subtitle={chats ? `${count} ${label} chats${unread ? ` · ${unread} unread` : ''}` : undefined}
      >
        <RefreshButton label="Refresh chats" busy={refreshing} onPress={onRefresh} />
        <IconButton
          icon="edit"
          label="New chat"
          size={40}
          color={colors.white}
          background={colors.coGreenStrong}
          onPress={onNewChat}
        />
        <UserAvatarBtn size={30} onNavigate={onNavigate} />
      </MoneyHeader>
      <View style={styles.tools}>
        <SearchInput value={search} onChange={onSearch} placeholder="Search name or number" />
        {!search.trim() && <ChannelTabs value={tab} counts={counts} onChange={setTab} />}
      </View>
      {!!number && (
        <View style={styles.banners}>
          <Banner
            icon="message-circle"
            title={`Message +${number}`}
            text="Open a WhatsApp chat with this number"
            onPress={() => onOpen(emptyChat(number))}
          />
          <Banner
            icon="user-plus"
            title="Save as Customer"
            text={`Add ${mobile.startsWith('+') ? mobile : `+91 ${mobile}`} to Party`}
            onPress={() => onAddContact(mobile)}
          />
        </View>
      )}
      {!!chats && !!problem && <OutdatedStrip error={problem} onRetry={onRefresh} />}
      {!chats ? (
        <UnloadedState problem={problem} loading="Loading chats…" onRetry={onRefresh} />
      ) : deferredSearch ? (
        <InboxSearchResults
          query={deferredSearch}
          chats={findChats(chats, deferredSearch)}
          contacts={customers}
          searchingContacts={isSearching}
          hasFailed={!!customerProblem}
          hideEmpty={!!number}
          onOpenChat={onOpen}
          onLongPressChat={onDelete}
          onOpenContact={(party) =>
            onOpen(emptyChat(whatsAppOf(party), { name: party.name, city: party.city || null }))
          }
          onAddContact={() => onAddContact(mobile || digitsOf(search))}
        />
      ) : (
        <LongList
          items={chats.filter((chat) => channelOf(chat).key === deferredTab)}
          keyOf={chatRowKey}
          draw={renderChat}
          startAgainFor={deferredTab}
          empty={<EmptyState icon="message-circle" {...empty} />}
          roomBelow={FLOATING_ROOM}
          refreshing={refreshing}
          onRefresh={onRefresh}
        />
      )}
    </KeyboardShell>
  );
}

const styles = StyleSheet.create({
  page: { backgroundColor: colors.bg },
  tools: { gap: 12, paddingHorizontal: SCREEN_X, paddingVertical: 10, backgroundColor: colors.surface },
  banners: { paddingVertical: 6 },
});
