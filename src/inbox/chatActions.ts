import {
  askAndWait,
  showErrorAlert,
  showInAppToast,
  showInfoAlert,
  showQuestionAlert,
  showSuccessAlert,
} from '../foundation/alerts/alertStore';
import { showFailureAlert } from '../foundation/alerts/showSaveErrorAlert';
import { whatsAppNumber } from '../foundation/texts/mobile';
import { describeError, isRefusal } from '../foundation/requests/failures';
import type { Outcome } from '../foundation/requests/outcome';
import type { FormFields } from '../foundation/requests/transport';
import type { CatalogProduct } from '../foundation/records/catalogRecords';
import { createParty, listParties } from '../parties/partiesClient';
import type { Party } from '../parties/partyRecords';
import { isLockHeld, runUnlessLocked } from '../foundation/turns/useNamedLock';
import { haptics } from '../platform/haptics';
import type { NewContact } from './AddNewContactModal';
import { channelOf, type Chat, type ChatMessage, isTempId } from './chatRecords';
import { addReaction, chatKey } from './conversation';
import { customerName } from './chats/chatList';
import { changeMessages, type ChatId, forgetMessages, getConversation, loadMessages } from './conversations';
import { confirmDelete } from '../foundation/kit/confirmDelete';
import {
  assignWhatsAppChat,
  closeActiveWhatsAppChat,
  deleteWhatsAppChat,
  linkWebsiteCustomer,
  sendWhatsAppInteractiveGps,
  sendWhatsAppPaymentQr,
  sendWhatsAppProduct,
  sendWhatsAppQuickAction,
  sendWhatsAppReaction,
  setWhatsAppAiMode,
} from './inboxClient';

// Actions of the staff in a chat. Each applies to the chat it was started in, even if another is open by then.

/** Shows an error if an action failed. Returns whether it succeeded. */
async function succeeded(work: Promise<Outcome>, titleOfFailure: string): Promise<boolean> {
  const outcome = await work;
  if (!outcome.success) showFailureAlert(outcome, titleOfFailure);
  return outcome.success;
}

/** Runs an action that adds a message to a chat, then reloads the chat to show it. */
async function runAndReload(chat: ChatId, work: Promise<Outcome>, titleOfFailure: string): Promise<boolean> {
  const done = await succeeded(work, titleOfFailure);
  if (done) await loadMessages(chat);
  return done;
}

/** Lock name: only one ready-made message is sent to a chat at a time. */
export const readyMessageLockName = ({ wa_id }: Pick<Chat, 'wa_id'>): string =>
  `ready message ${chatKey(wa_id)}`;

/** Lock name: while an order is read from a chat, no ready-made message is sent to it. */
export const orderReadingLockName = ({ wa_id }: Pick<Chat, 'wa_id'>): string => `order in ${chatKey(wa_id)}`;

async function runAloneAndReload(
  chat: ChatId,
  send: () => Promise<Outcome>,
  titleOfFailure: string,
): Promise<boolean> {
  let done = false;
  if (isLockHeld(orderReadingLockName(chat))) return done;
  await runUnlessLocked(readyMessageLockName(chat), async () => {
    done = await runAndReload(chat, send(), titleOfFailure);
  });
  return done;
}

/** Sends one of the back office's ready-made messages. A second tap while it is being sent does nothing. */
export function sendReadyMessage(chat: ChatId, key: string, extra?: FormFields): Promise<boolean> {
  const send = () => {
    haptics.light();
    return sendWhatsAppQuickAction(key, chat.wa_id, chat.account_id || 1, extra);
  };
  return runAloneAndReload(chat, send, 'Quick Action Failed');
}

export const sendCategory = (chat: ChatId, category: string): Promise<boolean> =>
  sendReadyMessage(chat, 'catalog_category', { category, keep_ai_mode: '1' });

const askForLocation = (chat: ChatId): Promise<boolean> =>
  runAloneAndReload(chat, () => sendWhatsAppInteractiveGps(chat.wa_id), 'Location Request Failed');

export function sendProductCard(chat: ChatId, { id }: CatalogProduct): Promise<boolean> {
  haptics.medium();
  return runAndReload(chat, sendWhatsAppProduct(chat.wa_id, id, chat.account_id || 1), 'Send Product Failed');
}

export async function sendPaymentRequest(chat: ChatId, amount: number, bankId: number): Promise<boolean> {
  haptics.medium();
  const sending = sendWhatsAppPaymentQr(chat.wa_id, amount, bankId, chat.account_id || 1);
  const done = await succeeded(sending, 'Payment Request Failed');
  // Not awaited: the sheet must close at once, or the user might send the request again.
  if (done) void loadMessages(chat);
  return done;
}

/** Shows the reaction at once, then reloads what the back office has saved. */
export async function reactToMessage(chat: ChatId, to: ChatMessage, emoji: string): Promise<void> {
  if (isTempId(to.id)) return showInAppToast('info', 'This message is still being sent.');
  haptics.medium();
  changeMessages(chat, (rows) => addReaction(rows, to, emoji));
  await sendWhatsAppReaction(chat.wa_id, to.message_id ?? to.id, emoji, chat.account_id || 1);
  await loadMessages(chat);
}

/** Lets the user choose between sending the shop's location and asking for the customer's. */
export const askWhichLocationToSend = (chat: ChatId, onSent: () => void): void => {
  const afterSending = (sending: Promise<boolean>): void => void sending.then((done) => done && onSent());
  showQuestionAlert('Send Location', 'Choose location action:', [
    {
      text: '📍 Send Shop Location Pin',
      onPress: () => afterSending(sendReadyMessage(chat, 'shop_location')),
    },
    { text: '📍 Request Customer GPS Pin', onPress: () => afterSending(askForLocation(chat)) },
    { text: 'Cancel', style: 'cancel' },
  ]);
};

/** Switches automatic AI replies for a chat on or off. */
export const setChatAiMode = ({ wa_id }: Chat, mode: Chat['chat_mode']): Promise<boolean> =>
  succeeded(setWhatsAppAiMode(wa_id, mode), 'Error');

/** Assigns a chat to a staff member; null unassigns it. */
export const assignChat = ({ wa_id }: Chat, staffId: number | null): Promise<boolean> =>
  succeeded(assignWhatsAppChat(wa_id, staffId), 'Assign Failed');

/**
 * Creates the customer, or returns the one who already has this number. If that customer has another name, asks the
 * user first. Undefined if the user wants to correct the number.
 */
async function findOrCreateCustomer(contact: NewContact): Promise<Party | undefined> {
  try {
    return await createParty(contact);
  } catch (error) {
    const known = isRefusal(error) ? await listParties(contact.mobile).catch(() => []) : [];
    const same = known.find(({ mobile }) => whatsAppNumber(mobile) === whatsAppNumber(contact.mobile));
    if (!same) throw error;
    if (same.name.trim().toLowerCase() === contact.name.toLowerCase()) return same;
    const isSure = await askAndWait({
      title: 'Known Number',
      message: `${contact.mobile} is ${same.name}’s number. Link this chat to ${same.name}?`,
      answers: { yes: 'Link' },
      leave: 'Correct the Number',
    });
    return isSure && same;
  }
}

/**
 * Saves a website visitor as a customer, then links the chat to that customer. Resolves to false if either step
 * fails. If only the link failed, the next attempt finds the saved customer and repeats just the link.
 */
export async function saveWebsiteGuest(
  chat: Chat,
  contact: NewContact,
  onLinked: (news: Partial<Chat>) => void,
): Promise<boolean> {
  let party: Party | undefined;
  try {
    party = await findOrCreateCustomer(contact);
  } catch (error) {
    showErrorAlert('Error', describeError(error, 'Failed to save contact'));
    return false;
  }
  if (!party) return false;
  const { id, name, mobile, city } = party;
  const outcome = await linkWebsiteCustomer(chat.wa_id, id, name, mobile);
  if (outcome.success) {
    onLinked({ name, city: city || chat.city, erp_customer_id: id });
    showSuccessAlert('Customer Saved', `${name} is now saved in Party and linked to this website chat!`);
  } else
    showErrorAlert(
      'Chat Not Linked',
      `${name} is saved in Party, but not linked to this chat: ${outcome.error}`,
    );
  return outcome.success;
}

/** Asks before a chat is marked as resolved. `onClosed` is called without waiting for the back office. */
export function askToResolve(chat: Chat, onClosed: () => void): void {
  const lastIncomingId = (): number | undefined =>
    getConversation(chat).rows.findLast(({ direction }) => direction === 'incoming')?.id;
  const seenId = lastIncomingId();
  showQuestionAlert('Close Conversation', 'Mark this chat resolved and close it?', [
    { text: 'Cancel', style: 'cancel' },
    {
      text: 'Close',
      onPress: () => {
        // The customer wrote while the question was open, and nobody would read the message in a closed chat.
        if (lastIncomingId() !== seenId)
          return showInfoAlert('Not Closed', `${customerName(chat)} has just written again.`);
        void succeeded(closeActiveWhatsAppChat(chat.wa_id), 'Could Not Mark Resolved');
        onClosed();
      },
    },
  ]);
}

export function askToDeleteChat(chat: Chat, onDeleted: () => void): void {
  const { name, wa_name, wa_id } = chat;
  const whose = name || wa_name || (wa_id ? `+${wa_id}` : 'this chat');
  const question =
    channelOf(chat).key === 'website'
      ? `Delete the website chat with ${whose}? All its messages are removed.`
      : `Delete the chat with ${whose}? Saved messages are removed from the app. The customer, orders and notes stay — a new message brings the chat back.`;
  async function remove(): Promise<void> {
    if (!(await succeeded(deleteWhatsAppChat(chat), 'Could Not Delete'))) return;
    forgetMessages(chat);
    onDeleted();
  }
  confirmDelete('Chat', () => void remove(), question);
}
