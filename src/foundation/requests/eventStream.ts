import { createParser } from 'eventsource-parser';

/** One server-sent event. `event` is its name, undefined if the server gives none. */
export type StreamEvent = { event?: string | undefined; id?: string | undefined; data: string };

type StreamListener = {
  onEvent: (event: StreamEvent) => void;
  /** Called for all text that arrives, keep-alive comments included. `received` is the total number of characters. */
  onText?: (received: number) => void;
  /** Called when the stream ends other than by `close`. `status` is the HTTP status, 0 without a response. */
  onEnd: (status: number) => void;
};

/** A connection can die without an error. Servers send keep-alive comments far more often than this. */
const SILENCE_TIMEOUT_MS = 90_000;

/**
 * Opens a stream of server-sent events. After `close` the listener is not called any more. It does not reconnect: for
 * that the caller opens a new stream in `onEnd`, after a pause.
 */
export function openEventStream(
  url: string,
  headers: Record<string, string>,
  { onEvent, onText, onEnd }: StreamListener,
): { close: () => void } {
  const abort = new AbortController();
  let isOpen = true;
  let silenceTimer: ReturnType<typeof setTimeout> | undefined;

  const close = (): void => {
    isOpen = false;
    clearTimeout(silenceTimer);
    abort.abort();
  };
  const end = (status: number): void => {
    if (!isOpen) return;
    close();
    onEnd(status);
  };

  const read = async (): Promise<void> => {
    let status = 0;
    const restartTimer = (): void => {
      clearTimeout(silenceTimer);
      silenceTimer = setTimeout(() => end(status), SILENCE_TIMEOUT_MS);
    };
    restartTimer();
    try {
      const accept = { Accept: 'text/event-stream', 'Cache-Control': 'no-cache' };
      const response = await fetch(url, { headers: { ...accept, ...headers }, signal: abort.signal });
      status = response.status;
      const reader = response.ok ? response.body?.getReader() : undefined;
      const decoder = new TextDecoder();
      const parser = createParser({
        onEvent: ({ data, ...event }) => isOpen && onEvent({ ...event, data: data.replace(/^\n/, '') }),
      });
      let received = 0;
      /** The beginning of a line whose end has not arrived yet. */
      let unfinishedLine = '';
      let endsWithCr = false;
      for (let chunk = await reader?.read(); chunk && !chunk.done; chunk = await reader?.read()) {
        if (!isOpen) return;
        restartTimer();
        const text = decoder.decode(chunk.value, { stream: true });
        // Lines may end with CR, LF or both, and a CR LF may be split between two chunks.
        const lines = unfinishedLine + (endsWithCr ? text.replace(/^\n/, '') : text).replace(/\r\n?/g, '\n');
        if (text) endsWithCr = text.endsWith('\r');
        const end = lines.lastIndexOf('\n') + 1;
        unfinishedLine = lines.slice(end);
        // The parser skips events without data, but the back office sends some, for example "hello". So each named
        // event gets an extra, empty line of data, whose line break `onEvent` above removes again.
        parser.feed(lines.slice(0, end).replace(/^event:.*/gm, '$&\ndata:'));
        received += text.length;
        if (isOpen) onText?.(received);
      }
    } catch {
      // A broken connection ends the stream like any other end.
    }
    end(status);
  };
  void read();
  return { close };
}
