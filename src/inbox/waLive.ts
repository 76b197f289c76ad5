import { JSON_API_URL } from '../foundation/config';
import { createEmitter } from '../foundation/turns/createEmitter';
import { num } from '../foundation/texts/numbers';
import { openEventStream, type StreamEvent } from '../foundation/requests/eventStream';
import { authHeaders } from '../foundation/session/token';
import { textOf } from '../foundation/texts/text';
import { appState } from '../platform/appState';

/** A change in the inbox; `type` is "message", "chats" or "contact". */
export type WaLiveEvent = { type: string; wa_id?: string; account_id?: number; data?: unknown };

const EVENTS_URL = `${JSON_API_URL}/whatsapp-engine/events`;

/** Pauses before reconnecting, for each failure in a row. The last one repeats. */
const RETRY_DELAYS_MS = [1_000, 2_000, 5_000, 10_000, 30_000];
/** Pause before reconnecting if the user is not signed in or may not receive live updates. */
const REFUSED_DELAY_MS = 60_000;
/**
 * Some phones keep a whole response in memory until it ends, so the stream is replaced after this many characters.
 */
const MAX_STREAM_LENGTH = 524_288;

const listeners = createEmitter<[event: WaLiveEvent]>('[waLive] listener error:');
const liveListeners = createEmitter<[isLive: boolean]>('[waLive] live listener error:');

let subscribers = 0;
let isLive = false;
let stream: { close: () => void } | undefined;
let isConnecting = false;
let retry: ReturnType<typeof setTimeout> | undefined;
let failures = 0;
let lastId = 0;
let isWatching = false;

const shouldConnect = (): boolean => subscribers > 0 && appState.isInFront();

function setLive(next: boolean): void {
  if (next === isLive) return;
  isLive = next;
  liveListeners.emit(isLive);
}

function disconnect(): void {
  clearTimeout(retry);
  stream?.close();
  stream = undefined;
  setLive(false);
}

function scheduleRetry(status: number): void {
  clearTimeout(retry);
  if (!shouldConnect()) return;
  const isRefused = status === 401 || status === 403;
  const pause = isRefused ? REFUSED_DELAY_MS : (RETRY_DELAYS_MS[failures] ?? RETRY_DELAYS_MS.at(-1));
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

function handleEvent({ event: type = 'message', id, data }: StreamEvent): void {
  lastId = num(id) || lastId;
  if (type === 'hello') {
    failures = 0;
    setLive(true);
  } else if (type !== 'ping') {
    const { wa_id, account_id, data: more } = parsed(data);
    listeners.emit({
      type,
      ...(wa_id ? { wa_id: textOf(wa_id) } : null),
      ...(account_id ? { account_id: num(account_id) } : null),
      ...(more === undefined ? null : { data: more }),
    });
  }
}

async function connect(): Promise<void> {
  if (stream || isConnecting || !shouldConnect()) return;
  isConnecting = true;
  const headers = await authHeaders();
  isConnecting = false;
  if (!shouldConnect()) return;
  if (!headers.Authorization) return scheduleRetry(401);
  stream = openEventStream(lastId > 0 ? `${EVENTS_URL}?last_id=${lastId}` : EVENTS_URL, headers, {
    onEvent: handleEvent,
    onText: (received) => {
      if (received <= MAX_STREAM_LENGTH) return;
      disconnect();
      void connect();
    },
    onEnd: (status) => {
      disconnect();
      scheduleRetry(status);
    },
  });
}

function followAppState(): void {
  if (isWatching) return;
  isWatching = true;
  appState.subscribe((inFront) => {
    if (inFront) {
      failures = 0;
      void connect();
    } else {
      // No need to catch up on events later, because the pages reload everything when the app returns.
      lastId = 0;
      disconnect();
    }
  });
}

/**
 * Subscribes to changes in the inbox, while the app is in front. All subscribers share one stream. `onLive` is told
 * whether it is connected, at once and on every change. Returns the function that unsubscribes.
 */
export function subscribeWaLive(
  onEvent: (event: WaLiveEvent) => void,
  onLive?: (isLive: boolean) => void,
): () => void {
  // Wrapped in new functions, because a caller may subscribe the same function twice.
  const stopListening = listeners.add((event) => onEvent(event));
  const stopLiveListening = onLive && liveListeners.add((now) => onLive(now));
  onLive?.(isLive);
  subscribers++;
  followAppState();
  void connect();
  let isUnsubscribed = false;
  return () => {
    if (isUnsubscribed) return;
    isUnsubscribed = true;
    stopListening();
    stopLiveListening?.();
    if (--subscribers === 0) disconnect();
  };
}

/** Reports a change that the app has learned of in another way, for example from a push. */
export const pokeWaLive = (event: WaLiveEvent): void => listeners.emit(event);

/** Called when a chat is to be opened from outside the inbox. `takeRequestedWhatsAppChat` returns which one. */
export const onWhatsAppChatRequested = createEmitter<[]>('[waLive] request listener error:');

let requested: string | null = null;

/** Makes the inbox open a chat, now or the next time it is shown. */
export function requestOpenWhatsAppChat(waId: string | undefined): void {
  const wanted = waId?.trim();
  if (!wanted) return;
  requested = wanted;
  onWhatsAppChatRequested.emit();
}

export function takeRequestedWhatsAppChat(): string | null {
  const taken = requested;
  requested = null;
  return taken;
}
