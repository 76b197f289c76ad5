import { createParser } from 'eventsource-parser';

/** One event of a stream. Without a name it is undefined. */
export type StreamEvent = { event?: string | undefined; id?: string | undefined; data: string };

type StreamListener = {
  onEvent: (event: StreamEvent) => void;
  /** More has come, be it only a sign of life; `received` counts the characters since the opening. */
  onText?: (received: number) => void;
  /** The stream is over, by itself: the answer's HTTP status, 0 when nobody answered. */
  onEnd: (status: number) => void;
};

/** A line can die without a word. Servers send signs of life far more often. */
const LONGEST_SILENCE_MS = 90_000;

/**
 * Reads a stream of server-sent events while it comes. Once it is closed the listener hears nothing more.
 * Whoever wants to stay informed opens the next one when this has ended, after a pause of its own.
 */
export function openEventStream(
  url: string,
  headers: Record<string, string>,
  { onEvent, onText, onEnd }: StreamListener,
): { close: () => void } {
  const abort = new AbortController();
  let isOpen = true;
  let silence: ReturnType<typeof setTimeout> | undefined;

  const close = (): void => {
    isOpen = false;
    clearTimeout(silence);
    abort.abort();
  };
  const end = (status: number): void => {
    if (!isOpen) return;
    close();
    onEnd(status);
  };

  const read = async (): Promise<void> => {
    let status = 0;
    const watch = (): void => {
      clearTimeout(silence);
      silence = setTimeout(() => end(status), LONGEST_SILENCE_MS);
    };
    watch();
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
      /** A line that has not ended yet. */
      let begun = '';
      let endsWithCr = false;
      for (let part = await reader?.read(); part && !part.done; part = await reader?.read()) {
        if (!isOpen) return;
        watch();
        const text = decoder.decode(part.value, { stream: true });
        // A line may end with CR, LF or both, also between two parts.
        const lines = begun + (endsWithCr ? text.replace(/^\n/, '') : text).replace(/\r\n?/g, '\n');
        if (text) endsWithCr = text.endsWith('\r');
        const end = lines.lastIndexOf('\n') + 1;
        begun = lines.slice(end);
        // The parser leaves out events without data, and a bare "hello" says enough.
        parser.feed(lines.slice(0, end).replace(/^event:.*/gm, '$&\ndata:'));
        received += text.length;
        if (isOpen) onText?.(received);
      }
    } catch {
      // The line has broken, which is an end like any other.
    }
    end(status);
  };
  void read();
  return { close };
}
