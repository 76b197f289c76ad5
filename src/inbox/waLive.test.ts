import { receive } from '../../backoffice/inbox.ts';
import { until } from '../../tests/until';
import { forgetToken, keepToken } from '../foundation/session/token';
import { setInForeground } from '../platform/appState.web';
import {
  onWhatsAppChatRequested,
  pokeWaLive,
  requestOpenWhatsAppChat,
  subscribeWaLive,
  takeRequestedWhatsAppChat,
  type WaLiveEvent,
} from './waLive';

const ends: (() => void)[] = [];
function listen() {
  const heard: (WaLiveEvent | string)[] = [];
  ends.push(
    subscribeWaLive(
      (event) => heard.push(event),
      (isLive) => heard.push(isLive ? 'live' : 'not live'),
    ),
  );
  return heard;
}

beforeEach(() => keepToken(office.tokenFor(3)));
afterEach(() => {
  for (const end of ends.splice(0)) end();
  jest.useRealTimers();
  jest.restoreAllMocks();
  // Disconnects, so that events of one test do not reach the next.
  [false, true].forEach(setInForeground);
});

test('new messages arrive at once over one shared stream, and those missed during a break after it', async () => {
  const { inbox } = office.shop;
  const [chat] = inbox.chats;
  const told = { type: 'message', wa_id: chat!.wa_id, account_id: 1 };
  const heard = listen();
  await until(() => heard.includes('live'));
  const other = listen();
  expect(other).toEqual(['live']);
  receive(office.shop, chat!, { message: 'Namaste' });
  await until(() => other.length > 1);
  expect(heard).toEqual(['not live', 'live', told]);
  expect(office.requests.filter((path) => path.endsWith('/events'))).toHaveLength(1);

  for (const hangUp of inbox.listeners.values()) hangUp();
  await until(() => heard.at(-1) === 'not live');
  receive(office.shop, chat!, { message: 'Hello?' });
  await until(() => heard.length > 5);
  expect(heard.slice(-2)).toEqual(['live', told]);
});

/** Fakes a server that answers each connection with this status and text, and stays connected if `lasts` is set. */
function answer(status: number, text = '', lasts = false) {
  const opened: string[] = [];
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (url) => {
    opened.push(String(url).replace(/.*events/, ''));
    const parts = text ? [new TextEncoder().encode(text)] : [];
    const read = async () =>
      lasts && !parts.length ? new Promise(() => {}) : { done: !parts.length, value: parts.shift() };
    return { status, ok: status < 300, body: { getReader: () => ({ read }) } } as unknown as Response;
  });
  return opened;
}
const pass = (ms: number) => jest.advanceTimersByTimeAsync(ms);

test('reconnects after longer and longer pauses, which start over after a successful connection', async () => {
  jest.useFakeTimers();
  const opened = answer(500);
  listen();
  await pass(0);
  for (const seconds of [1, 2, 5, 10, 30, 30]) {
    const count = opened.length;
    await pass(seconds * 1000 - 1);
    expect(opened).toHaveLength(count);
    await pass(1);
    expect(opened).toHaveLength(count + 1);
  }
  const greeted = answer(200, 'event: hello\ndata: {}\n\nid: 42\nevent: ping\ndata: {}\n\n');
  await pass(31_000);
  expect(greeted).toEqual(['', '?last_id=42']);
});

test.each([
  ['whoever may not listen', () => answer(403)],
  [
    'whoever is not signed in',
    () => {
      void forgetToken();
      return answer(200);
    },
  ],
])('reconnects once a minute for %s', async (_, prepare) => {
  jest.useFakeTimers();
  const opened = prepare();
  listen();
  await pass(0);
  const count = opened.length;
  await keepToken(office.tokenFor(3));
  await pass(59_000);
  expect(opened).toHaveLength(count);
  await pass(1_000);
  expect(opened).toHaveLength(count + 1);
});

test('does not connect in the background or without listeners, and starts afresh in the foreground', async () => {
  jest.useFakeTimers();
  setInForeground(false);
  const opened = answer(200, 'event: hello\ndata: {}\n\nid: 7\ndata: no record\n\n', true);
  const heard = listen();
  await pass(60_000);
  expect(opened).toEqual([]);
  setInForeground(true);
  await pass(0);
  expect(heard).toEqual(['not live', 'live', { type: 'message' }]);
  setInForeground(false);
  expect(heard.at(-1)).toBe('not live');
  setInForeground(true);
  await pass(0);
  expect(opened).toEqual(['', '']);

  ends.pop()!();
  await pass(600_000);
  expect(opened).toHaveLength(2);
});

test('a stream that has grown too long is replaced by a new one at once', async () => {
  jest.useFakeTimers();
  const opened = answer(200, `id: 9\ndata: ${'x'.repeat(300_000)}\n\n`, true);
  const fetched = jest.mocked(fetch);
  const once = fetched.getMockImplementation()!;
  fetched.mockImplementationOnce(async (...request) => {
    const response = await once(...request);
    const reader = response.body!.getReader();
    const first = await reader.read();
    const parts = [first, first];
    const read = async () => parts.shift() ?? new Promise(() => {});
    return { ...response, body: { getReader: () => ({ read }) } } as unknown as Response;
  });
  listen();
  await pass(0);
  expect(opened).toEqual(['', '?last_id=9']);
});

test('passes on events from the phone itself, and a requested chat only once', () => {
  const heard = listen();
  pokeWaLive({ type: 'message', wa_id: '91' });
  expect(heard).toContainEqual({ type: 'message', wa_id: '91' });

  const asked = jest.fn();
  onWhatsAppChatRequested.add(asked);
  for (const waId of [' 919822012345 ', 'web_1 ', '  ', undefined]) requestOpenWhatsAppChat(waId);
  expect(asked).toHaveBeenCalledTimes(2);
  expect([takeRequestedWhatsAppChat(), takeRequestedWhatsAppChat()]).toEqual(['web_1', null]);
});
