import {
  answerTo,
  askStaff,
  showInAppToast,
  tell,
  tellDone,
  tellFailure,
} from '../foundation/alerts/alertStore';
import { tellNotDone } from '../foundation/alerts/tellNotBooked';
import { whatsAppNumber } from '../foundation/texts/mobile';
import { isRefusal, reasonOf } from '../foundation/requests/failures';
import type { Outcome } from '../foundation/requests/outcome';
import type { FormFields } from '../foundation/requests/transport';
import type { CatalogProduct } from '../foundation/records/catalogRecords';
import { createParty, listParties } from '../parties/partiesClient';
import type { Party } from '../parties/partyRecords';
import { isRunning, oneAtATime } from '../foundation/turns/useOneAtATime';
import { haptics } from '../platform/haptics';
import type { NewContact } from './AddNewContactModal';
import { type Chat, type ChatMessage, channelOf, isTempId } from './chatRecords';
import { chatKey, withReaction } from './conversation';
import { customerName } from './chats/chatList';
import { changeRows, type ChatId, conversationOf, forgetRows, loadMessages } from './conversations';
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

// What staff do in a chat. Each is meant for the chat that it was started in, whichever is open when it ends.

/** Says why something did not work; answers whether it did. */
async function worked(work: Promise<Outcome>, titleOfFailure: string): Promise<boolean> {
  const outcome = await work;
  if (!outcome.success) tellNotDone(outcome, titleOfFailure);
  return outcome.success;
}

/** Does something that puts a message into a chat, which shows it then. */
async function put(chat: ChatId, work: Promise<Outcome>, titleOfFailure: string): Promise<boolean> {
  const done = await worked(work, titleOfFailure);
  if (done) await loadMessages(chat);
  return done;
}

/** Under this name the back office makes one ready message for a chat at a time. */
export const readyMessageFor = ({ wa_id }: Pick<Chat, 'wa_id'>): string => `ready message ${chatKey(wa_id)}`;

/** And under this one the assistant reads an order from it, which no ready message may disturb. */
export const orderReadingIn = ({ wa_id }: Pick<Chat, 'wa_id'>): string => `order in ${chatKey(wa_id)}`;

async function putAlone(
  chat: ChatId,
  send: () => Promise<Outcome>,
  titleOfFailure: string,
): Promise<boolean> {
  let done = false;
  if (isRunning(orderReadingIn(chat))) return done;
  await oneAtATime(readyMessageFor(chat), async () => {
    done = await put(chat, send(), titleOfFailure);
  });
  return done;
}

/** Sends one of the back office's ready-made messages; a second press sends no second one. */
export function sendReadyMessage(chat: ChatId, key: string, extra?: FormFields): Promise<boolean> {
  const send = () => {
    haptics.light();
    return sendWhatsAppQuickAction(key, chat.wa_id, chat.account_id || 1, extra);
  };
  return putAlone(chat, send, 'Quick Action Failed');
}

export const sendCategory = (chat: ChatId, category: string): Promise<boolean> =>
  sendReadyMessage(chat, 'catalog_category', { category, keep_ai_mode: '1' });

const askForPlace = (chat: ChatId): Promise<boolean> =>
  putAlone(chat, () => sendWhatsAppInteractiveGps(chat.wa_id), 'Location Request Failed');

export function sendProductCard(chat: ChatId, { id }: CatalogProduct): Promise<boolean> {
  haptics.medium();
  return put(chat, sendWhatsAppProduct(chat.wa_id, id, chat.account_id || 1), 'Send Product Failed');
}

export async function sendPaymentRequest(chat: ChatId, amount: number, bankId: number): Promise<boolean> {
  haptics.medium();
  const sending = sendWhatsAppPaymentQr(chat.wa_id, amount, bankId, chat.account_id || 1);
  const done = await worked(sending, 'Payment Request Failed');
  // Its sheet waits for no load: whoever still saw it there would ask the customer once more.
  if (done) void loadMessages(chat);
  return done;
}

/** Shows at once, and then what the back office made of it. */
export async function react(chat: ChatId, to: ChatMessage, emoji: string): Promise<void> {
  if (isTempId(to.id)) return showInAppToast('info', 'This message is still being sent.');
  haptics.medium();
  changeRows(chat, (rows) => withReaction(rows, to, emoji));
  await sendWhatsAppReaction(chat.wa_id, to.message_id ?? to.id, emoji, chat.account_id || 1);
  await loadMessages(chat);
}

/** What is done with the shop's own place or the customer's. */
export const askWhichPlace = (chat: ChatId, onSent: () => void): void => {
  const then = (sending: Promise<boolean>): void => void sending.then((done) => done && onSent());
  askStaff('Send Location', 'Choose location action:', [
    { text: '📍 Send Shop Location Pin', onPress: () => then(sendReadyMessage(chat, 'shop_location')) },
    { text: '📍 Request Customer GPS Pin', onPress: () => then(askForPlace(chat)) },
    { text: 'Cancel', style: 'cancel' },
  ]);
};

/** Whether the assistant answers the customer by itself. */
export const setAiMode = ({ wa_id }: Chat, mode: Chat['chat_mode']): Promise<boolean> =>
  worked(setWhatsAppAiMode(wa_id, mode), 'Error');

/** Gives a chat to a colleague, or with null to nobody. */
export const assign = ({ wa_id }: Chat, staffId: number | null): Promise<boolean> =>
  worked(assignWhatsAppChat(wa_id, staffId), 'Assign Failed');

/** A number that the book has already belongs to whoever has it there; undefined when that is somebody else. */
async function savedCustomer(contact: NewContact): Promise<Party | undefined> {
  try {
    return await createParty(contact);
  } catch (error) {
    const known = isRefusal(error) ? await listParties(contact.mobile).catch(() => []) : [];
    const same = known.find(({ mobile }) => whatsAppNumber(mobile) === whatsAppNumber(contact.mobile));
    if (!same) throw error;
    if (same.name.trim().toLowerCase() === contact.name.toLowerCase()) return same;
    const isSure = await answerTo({
      title: 'Known Number',
      message: `${contact.mobile} is ${same.name}’s number. Link this chat to ${same.name}?`,
      answers: { yes: 'Link' },
      leave: 'Correct the Number',
    });
    return isSure && same;
  }
}

/**
 * Saves a visitor of the website as a customer and ties the chat to them. Answers whether they are saved: the
 * tie can be tried again by itself.
 */
export async function saveGuest(
  chat: Chat,
  contact: NewContact,
  onLinked: (news: Partial<Chat>) => void,
): Promise<boolean> {
  let party: Party | undefined;
  try {
    party = await savedCustomer(contact);
  } catch (error) {
    tellFailure('Error', reasonOf(error, 'Failed to save contact'));
    return false;
  }
  if (!party) return false;
  const { id, name, mobile, city } = party;
  const outcome = await linkWebsiteCustomer(chat.wa_id, id, name, mobile);
  if (outcome.success) {
    onLinked({ name, city: city || chat.city, erp_customer_id: id });
    tellDone('Customer Saved', `${name} is now saved in Party and linked to this website chat!`);
  } else
    tellFailure(
      'Chat Not Linked',
      `${name} is saved in Party, but not linked to this chat: ${outcome.error}`,
    );
  return outcome.success;
}

/** `onClosed` hears at once that staff are done with the chat. */
export function askToResolve(chat: Chat, onClosed: () => void): void {
  const lastHeard = (): number | undefined =>
    conversationOf(chat).rows.findLast(({ direction }) => direction === 'incoming')?.id;
  const read = lastHeard();
  askStaff('Close Conversation', 'Mark this chat resolved and close it?', [
    { text: 'Cancel', style: 'cancel' },
    {
      text: 'Close',
      onPress: () => {
        // It came in behind the question, and nobody would read it any more.
        if (lastHeard() !== read) return tell('Not Closed', `${customerName(chat)} has just written again.`);
        void worked(closeActiveWhatsAppChat(chat.wa_id), 'Could Not Mark Resolved');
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
    if (!(await worked(deleteWhatsAppChat(chat), 'Could Not Delete'))) return;
    forgetRows(chat);
    onDeleted();
  }
  confirmDelete('Chat', () => void remove(), question);
}
