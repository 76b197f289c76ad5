import { type ChatMessage, isTempId } from './chatRecords';
import {
  addReaction,
  attachReactions,
  chatKey,
  type ChatRow,
  mergeMessages,
  mergeStoredMessages,
  newTempId,
  sameWaId,
  toWaId,
} from './conversation';

const NOBODY = {
  wa_id: '919822012345',
  message_id: null,
  msg_type: 'text',
  media_id: null,
  media_url: null,
  image_url: null,
  mime_type: null,
  reply_text: null,
  reaction: null,
  reactions: null,
  created_at: '2026-12-25 10:00:00',
  account_id: 1,
  staff_name: null,
} as const;

/** A message as the back office lists it. */
const listed = (id: number, message: string, more: Partial<ChatMessage> = {}): ChatRow => ({
  ...NOBODY,
  id,
  message,
  direction: 'outgoing',
  status: 'sent',
  ...more,
});

const T = 1_800_000_000_000;
/** A message written on this phone when `after_id` was the newest one in the back office. */
const own = (nth: number, message: string, status: string, after_id?: number): ChatRow => ({
  ...listed(T + nth, message, { status, created_at: '2026-12-25T04:30:00.000Z' }),
  after_id,
});

const told = (rows: readonly ChatRow[]): string[] => rows.map(({ id, status }) => `${id % T} ${status}`);

test.each<[string, ChatRow[], ChatRow[], string[]]>([
  [
    'what is listed takes the place of what was sent',
    [listed(1, 'Hi'), own(1, 'Ok', 'sent', 1)],
    [listed(1, 'Hi')],
    ['1 sent'],
  ],
  [
    'what waits or failed stands above what came later',
    [listed(1, 'Hi'), own(1, 'Ok', 'pending', 1), own(2, '', 'failed', 1)],
    [listed(1, 'Hi'), listed(2, 'Cancel it')],
    ['1 sent', '1 pending', '2 failed', '2 sent'],
  ],
  [
    'what a visitor of the website does later stands below, although it has no id',
    [listed(1, 'Hi'), own(1, 'Ok', 'failed', 1)],
    [listed(1, 'Hi'), listed(0, 'Opened the cart', { created_at: '2026-12-25 10:05:00' })],
    ['1 sent', '1 failed', '0 sent'],
  ],
  [
    'what waits gives way once it is listed',
    [own(1, 'Ok', 'pending', 1)],
    [listed(1, 'Ok'), listed(2, 'Ok')],
    ['1 sent', '2 sent'],
  ],
  [
    'a refused repeat is not taken for the text before it',
    [own(1, 'Ok', 'failed', 1)],
    [listed(1, 'Ok')],
    ['1 sent', '1 failed'],
  ],
  [
    'one listed text stands for one of two',
    [own(1, 'Ok', 'sent', 1), own(2, 'Ok', 'failed', 1)],
    [listed(1, 'Hi'), listed(2, 'Ok')],
    ['1 sent', '2 sent', '2 failed'],
  ],
  [
    'a customer who writes the same has not sent it',
    [own(1, 'Ok', 'pending', 1)],
    [listed(2, 'Ok', { direction: 'incoming' })],
    ['1 pending', '2 sent'],
  ],
  [
    'what was written before the chat had come goes by its time: ten minutes before is too early',
    [own(1, 'Ok', 'pending'), own(2, 'Yes', 'pending')],
    [
      listed(1, 'Ok', { created_at: '2026-12-25 09:49:00' }),
      listed(2, 'Yes', { created_at: '2026-12-25 10:00:30' }),
    ],
    ['1 sent', '1 pending', '2 sent'],
  ],
])('merging messages: %s', (_, shown, fresh, expected) => {
  const rows = mergeMessages(shown, fresh);
  expect(told(rows)).toEqual(expected);
  // Nothing changes if the same list arrives again, even after the sent message is forgotten.
  expect(told(mergeMessages(mergeMessages(rows, fresh), fresh))).toEqual(expected);
});

test('stored messages are combined with newly written ones, and replaced by newly loaded ones', () => {
  const stored = [listed(1, 'Hi'), own(1, '', 'failed', 1), own(2, 'Ok', 'pending', 1)];
  expect(told(mergeStoredMessages(stored, [own(3, 'New', 'pending')]))).toEqual([
    '1 sent',
    '1 failed',
    '2 pending',
    '3 pending',
  ]);
  const loaded = [listed(1, 'Hi'), listed(2, 'Ok'), own(1, '', 'pending', 1)];
  expect(told(mergeStoredMessages(stored, loaded))).toEqual(['1 sent', '1 pending', '2 sent']);
});

describe('reactions', () => {
  const katli = listed(1, 'Katli?', { message_id: 'wamid.1' });
  const ok = (id: number) => listed(id, 'Ok');
  const reaction = (message: string, reply_text: string | null, more: Partial<ChatMessage> = {}) =>
    listed(9, message, { direction: 'incoming', reply_text, ...more });

  test.each<[string, ChatRow[], Record<number, unknown>]>([
    [
      'by its words, on the nearest before it',
      [ok(1), ok(2), reaction('[Reaction: 🙏]', 'Ok'), ok(3)],
      { 2: ['🙏'] },
    ],
    ['by its id', [katli, ok(2), reaction('❤️', 'wamid.1', { msg_type: 'reaction' })], { 1: ['❤️'] }],
    ['on the message before it', [katli, ok(2), reaction('[reaction:👍]', null)], { 2: ['👍'] }],
    ['listed before its message', [reaction('[reaction:👍]', 'Ok'), ok(2)], { 2: ['👍'] }],
    [
      'each once, behind those that are there',
      [
        { ...katli, reaction: '😂', reactions: [{ emoji: '😂' }, '👍'] },
        reaction('[reaction: 👍]', 'Katli?'),
        reaction('Reacted with a heart', null, { msg_type: 'reaction' }),
        reaction('😮', null, { msg_type: 'reaction' }),
      ],
      { 1: ['😂', '👍', '😮'] },
    ],
  ])('%s', (_, rows, expected) => {
    const folded = attachReactions(rows);
    expect(folded.some(({ id }) => id === 9)).toBe(false);
    const found = folded.filter(({ reactions }) => reactions).map(({ id, reactions }) => [id, reactions]);
    expect(Object.fromEntries(found)).toEqual(expected);
  });

  test('to a message that is not listed stay separate messages', () => {
    const rows = [reaction('[reaction: 🙏]', null), katli, reaction('[reaction: 🙏]', 'Long ago')];
    expect(attachReactions(rows)).toEqual(rows);
  });

  test('from this phone come first and only once, on that message alone', () => {
    const rows = addReaction([{ ...katli, reaction: '👍', reactions: '["👍","🙏"]' }, ok(2)], katli, '🙏');
    expect(rows.map(({ reactions }) => reactions)).toEqual([['🙏', '👍'], null]);
  });
});

test.each([
  ['98220 12345', '919822012345'],
  ['+91 98220-12345', '919822012345'],
  ['4479460000', '914479460000'],
  ['', ''],
  [undefined, ''],
])('the number %p has the WhatsApp id %p', (typed, id) => expect(toWaId(typed)).toBe(id));

test.each([
  ['919822012345', '9822012345', true],
  ['+91 98220 12345', '919822012345', true],
  ['09822012345', '919822012345', true],
  ['19175551234', '919175551234', false],
  ['12345', '12345', true],
  ['12345', '2345', false],
  ['ig_919822012345', '919822012345', false],
  ['web_1766650000', 'web_91766650000', false],
  ['', '', false],
  [undefined, null, false],
])('%p and %p mean the same chat: %p', (one, other, same) => {
  expect(sameWaId(one, other)).toBe(same);
  expect(sameWaId(other, one)).toBe(same);
  expect(chatKey(one) === chatKey(other)).toBe(same || !one);
});

test('temporary message ids are unique', () => {
  const ids = [newTempId(), newTempId(), newTempId()];
  expect(new Set(ids).size).toBe(3);
  expect(ids.every(isTempId)).toBe(true);
});
