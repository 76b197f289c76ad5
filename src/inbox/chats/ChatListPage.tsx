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
  /** Null until there is anything to show. */
  chats: readonly Chat[] | null;
  /** Why there is nothing. */
  problem: string;
  refreshing: boolean;
  onRefresh: () => void;
  search: string;
  onSearch: (text: string) => void;
  onOpen: (chat: Chat) => void;
  /** Only for those who may. */
  onDelete?: (chat: Chat) => void;
  onNewChat: () => void;
  /** With what the search holds of a number. */
  onAddContact: (phone: string) => void;
  onNavigate?: Navigate;
};

const NO_CHATS: readonly Chat[] = [];

/** Everybody who writes to the shop, and the search for whoever it wants to write to. */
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
  // A tap or a key shows at once; the list follows when there is time.
  const listed = useDeferredValue(tab);
  const sought = useDeferredValue(search).trim();
  const { results: customers, problem: failure, isSearching } = useFoundCustomers(search);

  const all = chats ?? NO_CHATS;
  const counts = countChannels(all);
  const { label } = CHANNELS.find(({ key }) => key === tab)!;
  const { empty } = CHANNELS.find(({ key }) => key === listed)!;
  const { all: count, unread } = counts[tab];
  const mobile = valueOr(readMobile(search), '');
  const number = numberIn(search);
  const today = useToday();
  const draw = (chat: Chat) => (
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
      ) : sought ? (
        <InboxSearchResults
          query={sought}
          chats={findChats(chats, sought)}
          contacts={customers}
          searchingContacts={isSearching}
          hasFailed={!!failure}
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
          items={chats.filter((chat) => channelOf(chat).key === listed)}
          keyOf={chatRowKey}
          draw={draw}
          startAgainFor={listed}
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
