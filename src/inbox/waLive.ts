import { JSON_ROOT } from '../foundation/config';
import { listenerSet } from '../foundation/turns/listenerSet';
import { num } from '../foundation/texts/numbers';
import { openEventStream, type StreamEvent } from '../foundation/requests/eventStream';
import { authHeaders } from '../foundation/session/token';
import { textOf } from '../foundation/texts/text';
import { appState } from '../platform/appState';

/** Something changed in the inbox: "message", "chats" or "contact". */
export type WaLiveEvent = { type: string; wa_id?: string; account_id?: number; data?: unknown };

const EVENTS_URL = `${JSON_ROOT}/whatsapp-engine/events`;

/** After each failure in a row; the last goes on. */
const PAUSES_MS = [1_000, 2_000, 5_000, 10_000, 30_000];
/** For whoever may not listen, or is not signed in. */
const LONG_PAUSE_MS = 60_000;
/** A phone that keeps an answer in memory until it ends gets a new one after so many characters. */
const LONGEST_ANSWER = 524_288;

const listeners = listenerSet<[event: WaLiveEvent]>('[waLive] listener error:');
const liveListeners = listenerSet<[isLive: boolean]>('[waLive] live listener error:');

let subscribers = 0;
let isLive = false;
let stream: { close: () => void } | undefined;
let isConnecting = false;
let retry: ReturnType<typeof setTimeout> | undefined;
let failures = 0;
let lastId = 0;
let isWatching = false;

const isWanted = (): boolean => subscribers > 0 && appState.isInFront();

function setLive(next: boolean): void {
  if (next === isLive) return;
  isLive = next;
  liveListeners.tell(isLive);
}

function hangUp(): void {
  clearTimeout(retry);
  stream?.close();
  stream = undefined;
  setLive(false);
}

function retryAfter(status: number): void {
  clearTimeout(retry);
  if (!isWanted()) return;
  const isRefused = status === 401 || status === 403;
  const pause = isRefused ? LONG_PAUSE_MS : (PAUSES_MS[failures] ?? PAUSES_MS.at(-1));
  failures++;
  retry = setTimeout(() => void connect(), pause);
}

function parsed(data: string): Record<string, unknown> {
  try {
    return (JSON.parse(data) ?? {}) as Record<string, unknown>;
  } catch {
    return {};
  }
}

function hear({ event: type = 'message', id, data }: StreamEvent): void {
  lastId = num(id) || lastId;
  if (type === 'hello') {
    failures = 0;
    setLive(true);
  } else if (type !== 'ping') {
    const { wa_id, account_id, data: more } = parsed(data);
    listeners.tell({
      type,
      ...(wa_id ? { wa_id: textOf(wa_id) } : null),
      ...(account_id ? { account_id: num(account_id) } : null),
      ...(more === undefined ? null : { data: more }),
    });
  }
}

async function connect(): Promise<void> {
  if (stream || isConnecting || !isWanted()) return;
  isConnecting = true;
  const headers = await authHeaders();
  isConnecting = false;
  if (!isWanted()) return;
  if (!headers.Authorization) return retryAfter(401);
  stream = openEventStream(lastId > 0 ? `${EVENTS_URL}?last_id=${lastId}` : EVENTS_URL, headers, {
    onEvent: hear,
    onText: (received) => {
      if (received <= LONGEST_ANSWER) return;
      hangUp();
      void connect();
    },
    onEnd: (status) => {
      hangUp();
      retryAfter(status);
    },
  });
}

function watchTheApp(): void {
  if (isWatching) return;
  isWatching = true;
  appState.subscribe((inFront) => {
    if (inFront) {
      failures = 0;
      void connect();
    } else {
      // The pages load everything anew when they return.
      lastId = 0;
      hangUp();
    }
  });
}

/**
 * Hears of changes from the back office, as long as the app is in front, and of those that the phone itself
 * notices. All subscribers share one stream. `onLive` is told, now and at each change, whether it stands.
 * Answers the end.
 */
export function subscribeWaLive(
  onEvent: (event: WaLiveEvent) => void,
  onLive?: (isLive: boolean) => void,
): () => void {
  // Functions of their own: the same one may subscribe twice.
  const leave = listeners.add((event) => onEvent(event));
  const leaveLive = onLive && liveListeners.add((now) => onLive(now));
  onLive?.(isLive);
  subscribers++;
  watchTheApp();
  void connect();
  let isOver = false;
  return () => {
    if (isOver) return;
    isOver = true;
    leave();
    leaveLive?.();
    if (--subscribers === 0) hangUp();
  };
}

/** For changes that the phone itself hears of. */
export const pokeWaLive = (event: WaLiveEvent): void => listeners.tell(event);

/** A chat is wanted from outside the inbox, which takes it with `takeRequestedWhatsAppChat`. */
export const onWhatsAppChatRequested = listenerSet<[]>('[waLive] request listener error:');

let requested: string | null = null;

/** Has the inbox open a chat, now or when it is next opened. */
export function requestOpenWhatsAppChat(waId: string | undefined): void {
  const wanted = waId?.trim();
  if (!wanted) return;
  requested = wanted;
  onWhatsAppChatRequested.tell();
}

export function takeRequestedWhatsAppChat(): string | null {
  const taken = requested;
  requested = null;
  return taken;
}
