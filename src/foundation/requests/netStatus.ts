import { listenerSet } from '../turns/listenerSet';
/**
 * The app's belief about its connection. It is no probe: whoever asks the back office marks it
 * online on any answer and offline when none comes. Listeners hear changes only, inside the call.
 */
const listeners = listenerSet<[online: boolean]>();
let online = true;
/** Told by `performance`: a clock that is set does not make it longer or shorter. */
let changedAt = performance.now();

function believe(next: boolean): void {
  if (next === online) return;
  online = next;
  changedAt = performance.now();
  listeners.tell(online);
}

export const netStatus = {
  isOnline: (): boolean => online,
  /** How long there has been no connection, in milliseconds; 0 while online. */
  offlineMs: (): number => (online ? 0 : performance.now() - changedAt),
  markOnline: (): void => believe(true),
  markOffline: (): void => believe(false),
  subscribe: listeners.add,
};
