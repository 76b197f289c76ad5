import { openEventStream, type StreamEvent } from './eventStream';

/**
 * Fakes a server that sends these chunks, and then closes the connection or leaves it open without sending anything.
 */
function answerWith(parts: string[], { status = 200, hangsUp = true } = {}) {
  const bytes = parts.map((part) => new TextEncoder().encode(part));
  return jest.spyOn(globalThis, 'fetch').mockImplementation(async (_url, init) => {
    let next = 0;
    const reader = {
      read: () =>
        next < bytes.length || hangsUp
          ? Promise.resolve({ done: next >= bytes.length, value: bytes[next++] })
          : new Promise((_, reject) =>
              init?.signal?.addEventListener('abort', () => reject(new Error('aborted'))),
            ),
    };
    return { status, ok: status < 300, body: { getReader: () => reader } } as unknown as Response;
  });
}

const hearAll = (headers = {}) => {
  const heard: (StreamEvent | number)[] = [];
  const stream = openEventStream('https://office.test/events', headers, {
    onEvent: (event) => heard.push(event),
    onEnd: (status) => heard.push(status),
  });
  return { heard, stream };
};

const turns = () => jest.advanceTimersByTimeAsync(0);

beforeEach(() => {
  jest.useFakeTimers();
});
afterEach(() => {
  jest.useRealTimers();
  jest.restoreAllMocks();
});

test('reports each event once it is complete, also when a character is split between two chunks', async () => {
  const bytes = Buffer.from('event: message\r\nid: 7\r\ndata: नमस्ते\r\n\r\ndata: second\n\ndata: never whole');
  const fetched = answerWith([]);
  const parts = [bytes.subarray(0, 35), bytes.subarray(35)];
  fetched.mockResolvedValue({
    status: 200,
    ok: true,
    body: { getReader: () => ({ read: async () => ({ done: !parts.length, value: parts.shift() }) }) },
  } as unknown as Response);
  const { heard } = hearAll({ Authorization: 'Bearer x' });
  await turns();
  expect(heard).toEqual([{ event: 'message', id: '7', data: 'नमस्ते' }, { data: 'second' }, 200]);
  expect(fetched.mock.calls[0]?.[1]?.headers).toMatchObject({
    Accept: 'text/event-stream',
    Authorization: 'Bearer x',
  });
});

test('reports events without data, wherever their lines are split', async () => {
  answerWith(['eve', 'nt: hello\r', '\n\r\nid: 4\nevent: ping\n\n: alive\n\n']);
  const { heard } = hearAll();
  await turns();
  expect(heard).toEqual([{ event: 'hello', data: '' }, { id: '4', event: 'ping', data: '' }, 200]);
});

test('a line may end with CR alone', async () => {
  answerWith(['event: ping\rdata: 1\r\rdata: 2\r', '\rdata: 3\r\n', '\r\n']);
  const { heard } = hearAll();
  await turns();
  expect(heard).toEqual([{ event: 'ping', data: '1' }, { data: '2' }, { data: '3' }, 200]);
});

test('reports how the stream ended: refused, no response, or silent for too long', async () => {
  answerWith(['data: a page of the gateway\n\n'], { status: 403 });
  const refused = hearAll();
  await turns();
  expect(refused.heard).toEqual([403]);

  jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('no line'));
  const cut = hearAll();
  await turns();
  expect(cut.heard).toEqual([0]);

  answerWith([': alive\n\n'], { hangsUp: false });
  const silent = hearAll();
  await jest.advanceTimersByTimeAsync(89_000);
  expect(silent.heard).toEqual([]);
  await jest.advanceTimersByTimeAsync(1_000);
  expect(silent.heard).toEqual([200]);
});

test('does not call the listener after it was closed', async () => {
  answerWith(['data: late\n\n']);
  const { heard, stream } = hearAll();
  stream.close();
  await turns();
  expect(heard).toEqual([]);
});
