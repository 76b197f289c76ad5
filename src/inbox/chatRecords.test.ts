import {
  chatsOf,
  chatSource,
  formatWhatsAppClock,
  formatWhatsAppDay,
  formatWhatsAppTime,
  getAvatarColor,
  getMediaSourceUrl,
  messagesOf,
} from './chatRecords';
import { type Row } from '../foundation/records/rows';

const chatOf = (row: Row) => chatsOf([row])[0];
const messageOf = (row: object) => messagesOf([row], '919822012345', 3)[0];

test.each([
  [{ phone: 919822012345 }, { wa_id: '919822012345', id: 0, chat_mode: 'human', last_message_type: 'text' }],
  [{ chat_mode: 'AI' }, { chat_mode: 'human' }],
  [{ is_window_active: true }, { is_window_active: 1 }],
  [{ chat_mode: 'ai' }, { chat_mode: 'ai', account_id: 1, name: null }],
  [
    { account_id: null, assigned_to: 0 },
    { account_id: 0, assigned_to: null },
  ],
  [
    { unread_count: '5', assigned_to: '0' },
    { unread_count: 5, assigned_to: 0 },
  ],
])('reads the chat %j', (row, chat) => {
  expect(chatOf(row)).toMatchObject(chat);
});

test.each([
  [
    { direction: 'outgoing' },
    { direction: 'outgoing', status: 'sent', wa_id: '919822012345', account_id: 3 },
  ],
  [{ direction: 'OUTGOING' }, { direction: 'incoming', status: 'received', msg_type: 'text', message: '' }],
  [
    { file_path: 'uploads/a.jpg', emoji: '👍' },
    { media_url: 'uploads/a.jpg', reaction: '👍' },
  ],
])('reads the message %j', (row, message) => {
  expect(messageOf(row)).toMatchObject(message);
});

test('missing optional fields are left out', () => {
  const message = messageOf({ web_cards: [], sender: '' });
  expect(message).not.toHaveProperty('web_cards');
  expect(message).not.toHaveProperty('sender');
  expect(Date.parse(message!.created_at)).toBeGreaterThan(Date.now() - 10_000);
});

test.each([
  [undefined, ''],
  [{ wa_id: 'IG_77' }, 'Instagram'],
  [{ wa_id: '91', channel: 'Website' }, 'Website'],
  [{ channel: 'whatsapp', source: 'instagram' }, ''],
  [{ source: 'instagram' }, 'Instagram'],
  [{ tags: 'vip, CTWA' }, 'Ad'],
  [{ tags: ['ads', 'vip'] }, 'Ad'],
  [{ label: 'Website|Meta_Ad' }, 'Ad Website'],
  [{ wa_id: 'web_abc', tags: 'instagram' }, 'Instagram Website'],
])('the chat %j comes from "%s"', (chat, sources) => {
  const source = chatSource(chat);
  const named = Object.entries(source).flatMap(([name, is]) => (is ? [name.slice(2)] : []));
  expect(named.join(' ')).toBe(sources);
});

test('a key always has the same colour', () => {
  expect([getAvatarColor('abc'), getAvatarColor(''), getAvatarColor(null)]).toEqual([
    '#9333EA',
    '#D97706',
    '#D97706',
  ]);
});

describe('on a Wednesday in India', () => {
  beforeEach(() => jest.useFakeTimers({ now: Date.parse('2024-03-06T01:00:00+05:30') }));
  afterEach(() => jest.useRealTimers());

  test.each([
    ['2024-03-06 00:30', '12:30 am', 'Today'],
    ['2024-03-05T20:00:00.000Z', '01:30 am', 'Today'],
    ['2024-03-05 23:59:59', 'Yesterday', 'Yesterday'],
    ['2024-03-02 10:00', 'Sat', 'Saturday'],
    ['2024-02-27 10:00', '27 Feb', '27 Feb'],
    ['2023-12-30 10:00', '30 Dec', '30 Dec 2023'],
    // This date is in the future, as on a phone whose clock is behind.
    ['2024-03-07 10:00', 'Thu', '7 Mar'],
    ['soon', '', ''],
    [null, '', ''],
  ])('%s reads "%s" in a list and "%s" between days', (time, inList, betweenDays) => {
    expect(formatWhatsAppTime(time)).toBe(inList);
    expect(formatWhatsAppDay(time)).toBe(betweenDays);
  });

  test('formats the time of day', () => expect(formatWhatsAppClock('2024-03-05 15:45')).toBe('03:45 pm'));
});

test.each([
  [{ media_url: 'https://a.test/b.jpg' }, 'https://a.test/b.jpg'],
  [{ media_url: 'file:///photo.jpg', media_id: '8' }, 'file:///photo.jpg'],
  [{ media_url: '/uploads/a.jpg' }, 'OFFICE/uploads/a.jpg'],
  [{ image_url: 'uploads/a.jpg' }, 'OFFICE/uploads/a.jpg'],
  [{ media_id: '8877' }, 'OFFICE/api/v1/sales/wa-media/8877?salesman_id=1'],
  [{ media_id: 'a b' }, 'OFFICE/api/v1/sales/wa-media/a%20b?salesman_id=1'],
  [{ message: 'photo.JPG?x=1' }, 'OFFICE/api/v1/sales/wa-media/photo.JPG%3Fx%3D1?salesman_id=1'],
  [{ message: '1234567890' }, 'OFFICE/api/v1/sales/wa-media/1234567890?salesman_id=1'],
  [{ message: '123456789' }, ''],
  [{ message: 'https://a.test/b.jpg', direction: 'outgoing' }, 'https://a.test/b.jpg'],
  [{ message: 'https://a.test/b.jpg', direction: 'incoming' }, ''],
  // Phone keyboards begin a message with a capital letter.
  [{ message: 'Https://a.test/b.jpg', direction: 'incoming' }, ''],
  [{ message: 'https://a.test/b.jpg', direction: 'incoming', msg_type: 'image' }, 'https://a.test/b.jpg'],
  [{ message: '/uploads/b.jpg', direction: 'incoming' }, 'OFFICE/uploads/b.jpg'],
  [{ message: 'hello' }, ''],
  [{ media_id: 8877 }, ''],
  [null, ''],
])('the media URL of %j is "%s"', (message, address) => {
  expect(getMediaSourceUrl(message)).toBe(address.replace('OFFICE', office.url));
});
