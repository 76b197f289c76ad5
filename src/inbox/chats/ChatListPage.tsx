import { useDeferredValue, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { IconButton } from '../../foundation/kit/IconButton';
import { KeyboardShell } from '../../foundation/kit/KeyboardShell';
import { LoadingOrFailedState } from '../../foundation/kit/LoadState';
import { useToday } from '../../foundation/data/useToday';
import { LongList } from '../../foundation/kit/LongList';
import { OutdatedStrip } from '../../foundation/kit/OutdatedStrip';
import { MoneyHeader } from '../../foundation/kit/MoneyHeader';
import { RefreshButton } from '../../foundation/kit/RefreshButton';
import { SearchInput } from '../../foundation/kit/SearchInput';
import { colors, FLOATING_BUTTON_SPACE, SCREEN_X } from '../../foundation/look/tokens';
import { readMobile, valueOr } from '../../foundation/texts/typedInput';
import { digitsOf } from '../../foundation/texts/mobile';
import type { Navigate } from '../../pages/pages';
import { UserAvatarBtn } from '../../pages/UserAvatarBtn';
import { ActionBanner } from '../ActionBanner';
import { type Channel, CHANNELS } from '../channels';
import { channelOf, type Chat } from '../chatRecords';
import { ChannelTabs } from './ChannelTabs';
import {
  chatRowKey,
  countChannels,
  emptyChat,
  findChats,
  phoneNumberInSearch,
  whatsAppIdOfParty,
  withCountryCode,
} from './chatList';
import { ChatListItem } from './ChatListItem';
import { InboxSearchResults } from './InboxSearchResults';
import { useCustomerSearch } from './useCustomerSearch';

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
  const { results: customers, problem: customerProblem, isSearching } = useCustomerSearch(search);

  const all = chats ?? NO_CHATS;
  const counts = countChannels(all);
  const { label } = CHANNELS.find(({ key }) => key === tab)!;
  const { empty } = CHANNELS.find(({ key }) => key === deferredTab)!;
  const { all: count, unread } = counts[tab];
  // The number for a new customer's form, which asks the user about it if it is not clearly a mobile number.
  const mobile = valueOr(readMobile(search), digitsOf(search));
  const number = phoneNumberInSearch(search);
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
          <ActionBanner
            icon="message-circle"
            title={`Message +${number}`}
            text="Open a WhatsApp chat with this number"
            onPress={() => onOpen(emptyChat(number))}
          />
          <ActionBanner
            icon="user-plus"
            title="Save as Customer"
            text={`Add ${withCountryCode(mobile)} to Party`}
            onPress={() => onAddContact(mobile)}
          />
        </View>
      )}
      {!!chats && !!problem && <OutdatedStrip error={problem} onRetry={onRefresh} />}
      {!chats ? (
        <LoadingOrFailedState problem={problem} loading="Loading chats…" onRetry={onRefresh} />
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
            onOpen(emptyChat(whatsAppIdOfParty(party), { name: party.name, city: party.city || null }))
          }
          onAddContact={() => onAddContact(mobile)}
        />
      ) : (
        <LongList
          items={chats.filter((chat) => channelOf(chat).key === deferredTab)}
          keyOf={chatRowKey}
          renderItem={renderChat}
          scrollToTopKey={deferredTab}
          empty={<EmptyState icon="message-circle" {...empty} />}
          spaceBelow={FLOATING_BUTTON_SPACE}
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
