import { appState } from '../../platform/appState';
import { createEmitter } from '../turns/createEmitter';

/** When the app went to the background; null while it is in the foreground. */
let hiddenAt: number | null = null;
let hiddenMs = 0;

appState.subscribe((inFront) => {
  if (!inFront) hiddenAt ??= performance.now();
  else if (hiddenAt !== null) {
    hiddenMs += performance.now() - hiddenAt;
    hiddenAt = null;
  }
});

/**
 * Milliseconds that the app has spent in the foreground. In the background it sends no requests, so it cannot know
 * whether it is offline. Uses `performance.now`, which does not change when the user sets the phone's clock.
 */
const foregroundTime = (): number => (hiddenAt ?? performance.now()) - hiddenMs;

/** Called synchronously whenever the status changes. */
const listeners = createEmitter<[online: boolean]>();
/** Called when the connection is back, to repeat failed requests. */
const reconnectListeners = createEmitter<[]>();
let online = true;
let changedAt = foregroundTime();

/**
 * An overloaded back office answers some requests and drops others, so the status flips all the time. If every flip to
 * online repeated the failed requests, these would cause the next flip, dozens of times a second and on all phones of
 * the shop. So only the first reconnect is announced at once, and further ones at growing intervals.
 */
const FIRST_INTERVAL_MS = 5_000;
const MAX_INTERVAL_MS = 60_000;
let intervalMs = FIRST_INTERVAL_MS;
let announcedAt = -Infinity;
let reconnects = 0;
let timer: ReturnType<typeof setTimeout> | undefined;

function announceReconnect(): void {
  clearTimeout(timer);
  if (!online) return;
  const now = performance.now();
  const waitMs = announcedAt + intervalMs - now;
  if (waitMs > 0) {
    timer = setTimeout(announceReconnect, waitMs);
    return;
  }
  intervalMs =
    now - announcedAt > 2 * intervalMs ? FIRST_INTERVAL_MS : Math.min(2 * intervalMs, MAX_INTERVAL_MS);
  announcedAt = now;
  reconnects++;
  reconnectListeners.emit();
}

function setOnline(next: boolean): void {
  if (next === online) return;
  online = next;
  changedAt = foregroundTime();
  listeners.emit(online);
  announceReconnect();
}

/**
 * Whether the app has a connection, as far as it knows. It does not check this itself: each request marks it online
 * when it gets a response, and offline when it gets none.
 */
export const netStatus = {
  isOnline: (): boolean => online,
  /** How long the app has been offline in milliseconds, without the time in the background; 0 while online. */
  offlineMs: (): number => (online ? 0 : foregroundTime() - changedAt),
  markOnline: (): void => setOnline(true),
  markOffline: (): void => setOnline(false),
  /** For showing the status. Not for repeating failed requests, as it can change many times a second. */
  subscribe: listeners.add,
  /** For repeating failed requests once the connection is back. Calls back at most every few seconds. */
  onReconnect: reconnectListeners.add,
  /** How many reconnects were announced so far. */
  reconnectCount: (): number => reconnects,
  /** Announces a reconnect that the status did not show, as some requests do not change it. */
  announceReconnect,
  /** Resets the intervals, as at the start of the app. */
  resetReconnects(): void {
    clearTimeout(timer);
    intervalMs = FIRST_INTERVAL_MS;
    announcedAt = -Infinity;
  },
};
