import { startTransition, useEffect, useEffectEvent, useState } from 'react';
import { Keyboard, StyleSheet, View } from 'react-native';
import { showErrorAlert } from '../foundation/alerts/alertStore';
import { useLatestOnlyGuard } from '../foundation/data/latestOnlyGuard';
import { outcomeOf } from '../foundation/requests/outcome';
import { isBoss } from '../foundation/session/permissions';
import { useUser } from '../foundation/session/useUser';
import { colors } from '../foundation/look/tokens';
import { createParty } from '../parties/partiesClient';
import { haptics } from '../platform/haptics';
import type { Navigate } from '../pages/pages';
import { AnimatedView, cubicBezier } from '../platform/AnimatedView';
import { AddNewContactModal, type NewContact } from './AddNewContactModal';
import { askToDeleteChat } from './chatActions';
import { ChatPage } from './ChatPage';
import type { Chat } from './chatRecords';
import { emptyChat, findInLatestChats, isSameChat, whatsAppIdOfParty } from './chats/chatList';
import { ChatListPage } from './chats/ChatListPage';
import { ComposeChatModal } from './chats/ComposeChatModal';
import { useChats } from './chats/useChats';
import { chatKey, sameWaId, toWaId } from './conversation';
import { loadMessages, loadNewMessages } from './conversations';
import { inboxStorage } from './inboxStorage';
import { useInboxSheets } from './useInboxSheets';
import { onWhatsAppChatRequested, takeRequestedWhatsAppChat } from './waLive';
import { sendFirstText } from './writing/sending';

type Props = {
  /** Whether this page is the visible one. */
  active?: boolean;
  /** Called when a chat opens over the list, and when it closes. */
  onChatActiveChange?: (open: boolean) => void;
  onNavigateToPos?: () => void;
  onNavigate?: Navigate;
};

type OpenChat = { opened?: Chat; isLeaving?: boolean };
const NO_OPEN_CHAT: OpenChat = {};

const OUT_OF_SIGHT = { opacity: 0, transform: [{ translateX: 48 }] };
const ENTER_ANIMATION = {
  animationName: { from: OUT_OF_SIGHT },
  animationDuration: 180,
  animationTimingFunction: cubicBezier(0.33, 1, 0.68, 1),
};
const EXIT_MS = 140;
const EXIT_ANIMATION = {
  animationName: { from: { opacity: 1, transform: [{ translateX: 0 }] }, to: OUT_OF_SIGHT },
  animationDuration: EXIT_MS,
  animationTimingFunction: cubicBezier(0.32, 0, 0.67, 0),
  // Keep the last frame, so that the chat does not flash up again before it is removed.
  animationFillMode: 'forwards' as const,
};

/** Inbox with customers' chats from WhatsApp, the website and Instagram. */
export function WhatsAppScreen({ active = true, onChatActiveChange, onNavigateToPos, onNavigate }: Props) {
  /** The chat shown over the list. `isLeaving` is true during its exit animation. */
  const [{ opened, isLeaving }, setOpenChat] = useState<OpenChat>(NO_OPEN_CHAT);
  const { chats, problem, refreshing, isLive, refresh, reload, change } = useChats({
    active,
    listed: !opened,
    onMessage: ({ wa_id }) => {
      if (open && (!wa_id || sameWaId(wa_id, open.wa_id))) void loadNewMessages(open);
    },
  });
  const open = opened && findInLatestChats(chats ?? [], opened);
  const [search, setSearch] = useState('');
  const sheets = useInboxSheets();
  const mayDelete = isBoss(useUser()?.role);

  useEffect(() => {
    if (!isLeaving) return undefined;
    // Remove the chat only if it is still leaving: the user may have opened another one in the meantime.
    const timer = setTimeout(() => setOpenChat((now) => (now.isLeaving ? NO_OPEN_CHAT : now)), EXIT_MS);
    return () => clearTimeout(timer);
  }, [isLeaving]);

  const isOpen = !!opened;
  const reportOpen = useEffectEvent((now: boolean) => startTransition(() => onChatActiveChange?.(now)));
  useEffect(() => {
    if (!isOpen) return undefined;
    reportOpen(true);
    return () => reportOpen(false);
  }, [isOpen]);

  /** Ensures that a chat which is slow to open does not replace one that the user has opened since then. */
  const openings = useLatestOnlyGuard();
  function openChat(chat: Chat): void {
    openings.drop();
    haptics.light();
    Keyboard.dismiss();
    // A transition, so that the press itself shows before the chat is rendered.
    startTransition(() => setOpenChat({ opened: findInLatestChats(chats ?? [], chat) }));
  }

  /** Updates the chat in the list and, if it is open, on its page. */
  function changeChat(changed: Chat, news: Partial<Chat>): void {
    const withNews = (chat: Chat): Chat => (isSameChat(chat, changed) ? { ...chat, ...news } : chat);
    change((all) => all.map(withNews));
    setOpenChat((now) => (now.opened ? { ...now, opened: withNews(now.opened) } : now));
  }

  const remove = (chat: Chat): void =>
    askToDeleteChat(chat, () => {
      change((all) => all.filter(({ wa_id }) => !sameWaId(wa_id, chat.wa_id)));
      setOpenChat((now) => (sameWaId(now.opened?.wa_id, chat.wa_id) ? NO_OPEN_CHAT : now));
      void reload();
    });

  const takeRequest = useEffectEvent(async () => {
    const waId = takeRequestedWhatsAppChat();
    if (!waId) return;
    if (open && !isLeaving && sameWaId(open.wa_id, waId)) {
      void loadMessages(open, true);
      return;
    }
    const isRequested = (chat: Chat): boolean => sameWaId(chat.wa_id, waId);
    const isNewest = openings.startRequest();
    const known = chats?.find(isRequested) ?? (await inboxStorage.getChatsCache()).find(isRequested);
    if (!isNewest()) return;
    // Chats are requested by notifications of new messages, so the customer's reply window is open.
    openChat(known ?? emptyChat(waId, { is_window_active: 1 }));
    // Reload the list to get the customer's name and the shop's number that they wrote to.
    if (!known) void reload();
  });
  useEffect(() => {
    // The chat may have been requested before this page was mounted.
    void Promise.resolve().then(() => takeRequest());
    return onWhatsAppChatRequested.add(() => void takeRequest());
  }, []);

  async function saveContact(contact: NewContact): Promise<boolean> {
    const isNewest = openings.startRequest();
    const outcome = await outcomeOf(
      createParty(contact).then((party) => ({ party })),
      'Failed to save contact',
    );
    if (!outcome.success) {
      showErrorAlert('Error', outcome.error);
      return false;
    }
    if (!isNewest()) return true;
    const { party } = outcome;
    setSearch('');
    openChat(emptyChat(whatsAppIdOfParty(party), { name: party.name, city: party.city || null }));
    return true;
  }

  async function sendToNumber(number: string, text: string): Promise<boolean> {
    // Use the customer's existing chat if there is one.
    const chat = findInLatestChats(chats ?? [], emptyChat(toWaId(number)));
    const isNewest = openings.startRequest();
    const outcome = await sendFirstText(chat, text);
    if (!outcome.success) showErrorAlert('Send Failed', outcome.error);
    else if (isNewest()) openChat(chat);
    return outcome.success;
  }

  return (
    <View style={styles.page}>
      <View style={styles.page} aria-hidden={isOpen && !isLeaving}>
        <ChatListPage
          chats={chats}
          problem={problem}
          refreshing={refreshing}
          onRefresh={refresh}
          search={search}
          onSearch={setSearch}
          onOpen={openChat}
          onDelete={mayDelete ? remove : undefined}
          onNewChat={() => sheets.show('compose', true)}
          onAddContact={(phone) => sheets.show('newContact', { name: '', phone })}
          onNavigate={onNavigate}
        />
      </View>
      {open && (
        <AnimatedView
          // A new page for each chat, so that no typed text or open sheet carries over.
          key={chatKey(open.wa_id)}
          style={[styles.over, isLeaving ? EXIT_ANIMATION : ENTER_ANIMATION]}
          pointerEvents={isLeaving ? 'none' : 'auto'}
          aria-hidden={isLeaving}
        >
          <ChatPage
            chat={open}
            active={active && !isLeaving}
            isLive={isLive}
            onChange={(news) => changeChat(open, news)}
            onDelete={mayDelete ? remove : undefined}
            onClose={() => {
              Keyboard.dismiss();
              setOpenChat((now) => ({ ...now, isLeaving: true }));
            }}
            onNavigateToPos={onNavigateToPos}
          />
        </AnimatedView>
      )}
      <ComposeChatModal {...sheets.at('compose')} onSend={sendToNumber} />
      <AddNewContactModal
        {...sheets.at('newContact')}
        initialName={sheets.open.newContact?.name}
        initialPhone={sheets.open.newContact?.phone}
        onSave={saveContact}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  over: { ...StyleSheet.absoluteFill, backgroundColor: colors.bg },
});
