import { create } from 'zustand';
import { createWriteBehindList } from '../foundation/storage/createWriteBehindList';

/**
 * Chats in which one of the shop's messages has failed. The chat list marks them, because the customer got nothing.
 */
export const useChatsWithFailedMessages = create<{ chats: readonly string[] }>(() => ({ chats: [] }));

const stored = createWriteBehindList<string>('@kvr_wa_not_sent', (chat) => typeof chat === 'string');
const show = (): void => useChatsWithFailedMessages.setState({ chats: stored.now() });
void stored.load().then(show);

export function setHasFailedMessage(chat: string, hasFailed: boolean): void {
  if (stored.now().includes(chat) === hasFailed) return;
  stored.alter((chats) => (hasFailed ? [...chats, chat] : chats.filter((one) => one !== chat)));
  show();
}
