import { keyValue } from '../platform/keyValue';
import { type ChatMessage, chatsOf, messagesOf } from './chatRecords';
import { inboxStorage } from './inboxStorage';
import { logout } from '../foundation/session/session';

const chats = (count: number) =>
  chatsOf(Array.from({ length: count }, (_, id) => ({ id, wa_id: `91${id}` })));
const messages = (count: number) =>
  messagesOf(
    Array.from({ length: count }, (_, id) => ({ id })),
    '91',
    1,
  );
const idsOf = (list: { id: number }[]) => list.map(({ id }) => id);

test('keeps the first 150 chats, and ignores an empty list', async () => {
  await inboxStorage.saveChatsCache(chats(200));
  await inboxStorage.saveChatsCache([]);
  expect(idsOf(await inboxStorage.getChatsCache())).toEqual(idsOf(chats(150)));
});

test('keeps a chat’s newest 200 messages and all unsent ones, or an empty list', async () => {
  const [unsent, ...others] = messages(250);
  unsent!.id = 1_700_000_000_000;
  await inboxStorage.saveMessagesCache('91', [unsent!, ...others]);
  expect(idsOf(await inboxStorage.getMessagesCache('91'))).toEqual([
    unsent!.id,
    ...idsOf(others).slice(-200),
  ]);
  await inboxStorage.saveMessagesCache('91', []);
  expect(await inboxStorage.getMessagesCache('91')).toEqual([]);
});

test('simultaneous changes are all kept', async () => {
  await inboxStorage.saveMessagesCache('92', messages(3));
  const fail = (id: number) => (list: ChatMessage[]) =>
    list.map((one) => (one.id === id ? { ...one, status: 'failed' } : one));
  await Promise.all([0, 2].map((id) => inboxStorage.changeMessagesCache('92', fail(id))));
  const statuses = (await inboxStorage.getMessagesCache('92')).map(({ status }) => status);
  expect(statuses).toEqual(['failed', 'received', 'failed']);
});

test('the longest unused chats make room for new ones', async () => {
  const details = { customer: null, addresses: [], sameHome: [], orders: [], bills: [] };
  await inboxStorage.saveMessagesCache('oldest', messages(1));
  await inboxStorage.saveContactCache('oldest', details);
  await inboxStorage.saveMessagesCache('used again', messages(1));
  for (let nth = 0; nth < 148; nth++) await inboxStorage.saveMessagesCache(`chat ${nth}`, messages(1));
  await inboxStorage.saveMessagesCache('used again', messages(2));
  await inboxStorage.saveMessagesCache('new', messages(1));
  expect(await inboxStorage.getMessagesCache('oldest')).toEqual([]);
  expect(await inboxStorage.getContactCache('oldest')).toBeNull();
  expect(await inboxStorage.getMessagesCache('used again')).toHaveLength(2);
});

test('unsent messages stay when their chat makes room for new ones', async () => {
  const [row] = messages(1);
  const unsent = { ...row!, id: 1_700_000_000_000, status: 'failed' };
  await inboxStorage.saveMessagesCache('oldest', [row!, unsent]);
  for (let nth = 0; nth < 150; nth++) await inboxStorage.saveMessagesCache(`chat ${nth}`, messages(1));
  expect(idsOf(await inboxStorage.getMessagesCache('oldest'))).toEqual([unsent.id]);
});

test('unreadable data counts as empty, and a failed write does no harm', async () => {
  await keyValue.set('@kvr_wa_msgs_93', '{not JSON');
  await keyValue.set('@kvr_wa_chats_cache', '{}');
  expect(await inboxStorage.getMessagesCache('93')).toEqual([]);
  expect(await inboxStorage.getChatsCache()).toEqual([]);

  const warn = jest.spyOn(console, 'warn').mockImplementation(() => {});
  const set = jest.spyOn(keyValue, 'set').mockRejectedValue(new Error('full'));
  await inboxStorage.saveMessagesCache('93', messages(1));
  expect(warn).toHaveBeenCalledWith('[whatsappStorage] saveMessagesCache error:', expect.any(Error));
  set.mockRestore();
  warn.mockRestore();
});

test('signing out removes the cached chats, except for unsent messages', async () => {
  const [row] = messages(1);
  const unsent = { ...row!, id: 1_700_000_000_000, status: 'failed' };
  await inboxStorage.saveChatsCache(chats(2));
  await inboxStorage.saveMessagesCache('94', [row!, unsent]);
  await logout();
  expect(await inboxStorage.getChatsCache()).toEqual([]);
  expect(idsOf(await inboxStorage.getMessagesCache('94'))).toEqual([unsent.id]);
});
