/*
 * Checks the inbox client against the simulated back office `office`, whose chats are read
 * directly to see what a call changed there. Entries in `office.faults` make requests fail in
 * different ways, which shows when a call rejects, returns an error or queues its message. Every
 * test starts with a new token and looks up the id of Sunita's chat; the outbox is emptied
 * afterwards.
 */
import { netStatus } from '../foundation/requests/netStatus';
import { outbox } from '../foundation/offline/outbox';
import { keepToken } from '../foundation/session/token';
import type { Chat } from './chatRecords';
import {
  assignWhatsAppChat,
  closeActiveWhatsAppChat,
  deleteWhatsAppChat,
  extractWhatsAppOrder,
  fetchSalesmanStaff,
  fetchWhatsAppAiAssist,
  fetchWhatsAppChats,
  fetchWhatsAppContactDetails,
  fetchWhatsAppMessages,
  linkWebsiteCustomer,
  sendWhatsAppInteractiveGps,
  sendWhatsAppMedia,
  sendWhatsAppMessage,
  sendWhatsAppPaymentQr,
  sendWhatsAppQuickAction,
  sendWhatsAppReaction,
  setWhatsAppAiMode,
} from './inboxClient';
import { inboxStorage } from './inboxStorage';
import { getWebsiteLive } from './website/websiteLive';

/**
 * Matches either name and returns the first chat found, so a chat that has been given another
 * customer's name can be mistaken for that customer's own.
 */
const chatOf = (name: string) =>
  office.shop.inbox.chats.find((chat) => chat.wa_name === name || chat.name === name)!;
let sunita: string;
/**
 * Reads the texts anew at every call, so that a count taken earlier can be compared with the state
 * after sending.
 */
const said = () => chatOf('Sunita Sharma').messages.map(({ message }) => message);

beforeEach(async () => {
  await keepToken(office.tokenFor(3));
  sunita = chatOf('Sunita Sharma').wa_id;
  jest.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(async () => {
  // A message left in the queue could otherwise be sent during a later test and change its message
  // counts.
  for (const { id } of await outbox.list()) await outbox.discard(id);
});

test('loads chats and messages, and caches the chats on the phone', async () => {
  const chats = await fetchWhatsAppChats();
  expect(chats).toHaveLength(office.shop.inbox.chats.length);
  expect(chats.find(({ wa_id }) => wa_id === sunita)).toMatchObject({ unread_count: 2, is_window_active: 1 });
  expect(await inboxStorage.getChatsCache()).toEqual(chats);

  // The third argument marks the chat as read, so the unread count of 2 has to be checked before
  // this call; afterwards it is 0.
  const messages = await fetchWhatsAppMessages(sunita, 1, true);
  expect(messages.at(-1)).toMatchObject({ wa_id: sunita, direction: 'incoming', account_id: 1 });
  expect(chatOf('Sunita Sharma').unread_count).toBe(0);
});

test('a failed load rejects instead of returning an empty result', async () => {
  // Set without `times`, because it has to last for all the loads in the loop and for the AI
  // request after it.
  office.faults.add({ kind: 'drop' });
  for (const load of [
    fetchWhatsAppChats,
    fetchSalesmanStaff,
    () => fetchWhatsAppMessages(sunita),
    () => fetchWhatsAppContactDetails(sunita),
    () => extractWhatsAppOrder(sunita),
  ])
    await expect(load()).rejects.toThrow('Check your connection');
  // Unlike the loads above, this one does not reject: a failure becomes a summary text.
  expect((await fetchWhatsAppAiAssist(sunita)).summary).toBe('Unable to analyze conversation.');
});

test('updates a website visitor’s live status from the chat’s response', async () => {
  const { wa_id } = chatOf('Pooja K');
  // The returned messages are not needed here; the live status is stored as a side effect of the
  // load.
  await fetchWhatsAppMessages(wa_id);
  expect(getWebsiteLive(wa_id)).toMatchObject({ online: true, cart: { count: 2 } });
});

test('reads an order from a chat, and loads customer details and staff', async () => {
  expect(await extractWhatsAppOrder(sunita)).toEqual([
    { name: 'Kaju Katli', grams: 500 },
    { name: 'Motichoor Ladoo', grams: 1000 },
  ]);
  const details = await fetchWhatsAppContactDetails(sunita);
  expect(details.customer?.order_count).toBeGreaterThan(0);
  expect(details.addresses).toEqual([expect.stringContaining('Pune')]);
  expect(await inboxStorage.getContactCache(sunita)).toEqual(details);
  expect((await fetchSalesmanStaff()).map(({ name }) => name)).toContain('Suresh Patil');
});

test('messages written offline are queued in order, and a refusal returns its error text', async () => {
  // Only one request is dropped, yet the second message must be queued as well. If it were sent
  // directly, it would arrive before the first.
  office.faults.add({ kind: 'drop', times: 1 });
  expect(await sendWhatsAppMessage(sunita, ' Ji, ')).toEqual({ success: true, queued: true });
  expect(await sendWhatsAppMessage(sunita, 'note kar liya')).toEqual({ success: true, queued: true });
  netStatus.markOnline();
  await outbox.flush();
  expect(said().slice(-2)).toEqual(['Ji,', 'note kar liya']);

  // The error text has words such as "timed out", which also occur in connection errors.
  office.faults.add({ kind: 'refuse', error: 'Number 9850324411 timed out of the list.', times: 1 });
  expect(await sendWhatsAppMessage(sunita, 'Hello')).toEqual({
    success: false,
    error: 'Number 9850324411 timed out of the list.',
  });
  // A refused message must not stay in the queue, or it would be sent again later.
  expect(await outbox.list()).toEqual([]);
});

test('a reply refers to its message, unless the back office does not have that one yet', async () => {
  const { id, message } = chatOf('Sunita Sharma').messages.at(-1)!;
  await sendWhatsAppMessage(sunita, 'Ji', 1, id);
  // The current time in milliseconds has the form of a temporary id, as `newTempId` makes them, so
  // this reply must go out without a reference.
  await sendWhatsAppMessage(sunita, 'Ho jayega', 1, Date.now());
  const answers = chatOf('Sunita Sharma').messages.slice(-2);
  expect(answers.map(({ reply_text }) => reply_text)).toEqual([message, undefined]);
});

test('a retry after a lost response sends the customer nothing twice', async () => {
  const count = said().length;
  const photo = { uri: 'data:image/png;base64,AAAA', name: 'box.png', type: 'image/png' };
  const sends = [
    () => sendWhatsAppQuickAction('shop_details', sunita),
    () => sendWhatsAppPaymentQr(sunita, 500, 1),
    () => sendWhatsAppMedia(sunita, photo, '', 1, 'photo-1'),
  ];
  for (const send of sends) {
    // The request takes effect but its response is lost. The first attempt therefore reports a
    // failure although the message exists, and the second must succeed without adding another.
    office.faults.add({ kind: 'lose', times: 1 });
    expect((await send()).success).toBe(false);
    expect((await send()).success).toBe(true);
  }
  // Three sends with two attempts each add three messages, not six.
  expect(said()).toHaveLength(count + sends.length);
  // The same message can still be sent again on purpose.
  await sendWhatsAppQuickAction('shop_details', sunita);
  expect(said()).toHaveLength(count + sends.length + 1);
});

// Covers renaming as well as defaults. An m4a recording becomes mp4 in name and type, but "m4a"
// inside a photo's name is left alone. In `a/b 50%?.jpg` the slash becomes one underscore and `%?`
// together another, while the space stays. Without a name or type, a JPEG called `attachment.jpg`
// is assumed.
test.each([
  [{ name: 'voice.m4a', type: 'audio/m4a' }, 'voice.mp4', 'audio/mp4'],
  [{ name: 'clip.mp4', type: 'video/mp4' }, 'clip.mp4', 'video/mp4'],
  [{ name: 'audio_jack_m4a.png', type: 'image/png' }, 'audio_jack_m4a.png', 'image/png'],
  [{ name: 'a/b 50%?.jpg' }, 'a_b 50_.jpg', 'image/jpeg'],
  [{}, 'attachment.jpg', 'image/jpeg'],
])('sends %j as %s, %s', async (file, name, type) => {
  const post = jest.spyOn(globalThis, 'fetch');
  expect(await sendWhatsAppMedia(sunita, { uri: 'data:,x', ...file }, 'Look')).toMatchObject({
    success: true,
  });
  // Searches all the calls for the one with a form, as `fetch` may also have been called for
  // something else. This must come before `mockRestore`, which clears the recorded calls.
  const form = post.mock.calls.map(([, init]) => init?.body).find((body) => body instanceof FormData)!;
  post.mockRestore();
  expect(form.get('file')).toMatchObject({ name, type });
  expect(form.get('caption')).toBe('Look');
});

test('sending a photo over a dead connection times out', async () => {
  jest.useFakeTimers();
  const letGo = office.faults.hold('kq_send_whatsapp_media', 1);
  // Not awaited yet, because the call can only end once the fake clock has been moved forward
  // below.
  const sending = sendWhatsAppMedia(sunita, { uri: 'data:,x' });
  // 300,000 ms are the 300 s named in the error. The async variant also lets pending promises run
  // between timers.
  await jest.advanceTimersByTimeAsync(300_000);
  expect(await sending).toEqual({ success: false, error: 'request timed out after 300s' });
  jest.useRealTimers();
  letGo();
});

test('sending a photo that was deleted says that the file is gone', async () => {
  const error = 'This file is not on the phone any more.';
  expect(await sendWhatsAppMedia(sunita, { uri: 'blob:gone' })).toEqual({ success: false, error });
});

test('a reaction is only sent as text if the back office refuses reactions', async () => {
  const { messages, wa_id } = chatOf('Pooja K');
  // Taken before the reaction is sent, because `messages` is the live list and its last entry is
  // then the reaction itself.
  const { message_id } = messages.at(-1)!;
  await sendWhatsAppReaction(wa_id, message_id, '👍');
  expect(messages.at(-1)).toMatchObject({
    message: '[reaction: 👍]',
    reply_text: 'Can it reach Wakad today?',
  });

  const count = messages.length;
  office.faults.add({ kind: 'drop', on: 'kq_send_whatsapp_reaction', times: 1 });
  // A dropped connection is no refusal, so no text may be sent instead; the unchanged count below
  // confirms it.
  expect((await sendWhatsAppReaction(wa_id, message_id, '🙏')).success).toBe(false);
  expect((await sendWhatsAppReaction(wa_id, Date.now(), '🙏')).success).toBe(false);
  expect(messages).toHaveLength(count);
});

test('sets AI mode and assignee, and resolves, links and deletes chats', async () => {
  const chat = chatOf('Sunita Sharma');
  await setWhatsAppAiMode(sunita, 'ai');
  await assignWhatsAppChat(sunita, 2);
  expect(chat).toMatchObject({ chat_mode: 'ai', assigned_to: 2 });
  await assignWhatsAppChat(sunita, null);
  await closeActiveWhatsAppChat(sunita);
  expect(chat).toMatchObject({ assigned_to: null, isResolved: true });

  // Keeps the chat object itself, since linking gives it the name Sunita Sharma and a later search
  // by name could return the wrong chat.
  const visitor = chatOf('Pooja K');
  expect(await linkWebsiteCustomer(visitor.wa_id, 506, 'Sunita Sharma')).toEqual({ success: true });
  expect(visitor).toMatchObject({ erp_customer_id: 506, name: 'Sunita Sharma' });
  // Account 0 is passed on purpose: the chat must be deleted with it too.
  await deleteWhatsAppChat({ wa_id: visitor.wa_id, account_id: 0 } as Chat);
  expect(office.shop.inbox.chats).not.toContain(visitor);
  expect(await sendWhatsAppQuickAction('unheard of', sunita)).toEqual({
    success: false,
    error: 'Unknown quick action',
  });
});

test('the first messages to a new number end up in a single chat', async () => {
  const number = '919811100077';
  await sendWhatsAppInteractiveGps(number);
  await sendWhatsAppMessage(number, 'Namaste');
  // Uses `filter` to expose duplicates: two separate chats would give [1, 1] instead of [2].
  const chats = office.shop.inbox.chats.filter(({ wa_id }) => wa_id === number);
  expect(chats.map(({ messages }) => messages.length)).toEqual([2]);
});
