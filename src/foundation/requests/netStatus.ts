import { listenerSet } from '../turns/listenerSet';

/**
 * The app's belief about its connection. It is no probe: whoever asks the back office marks it
 * online on any answer and offline when none comes. Listeners hear changes only, inside the call.
 */
const listeners = listenerSet<[online: boolean]>();
let online = true;
let changedAt = Date.now();

function believe(next: boolean): void {
  if (next === online) return;
  online = next;
  changedAt = Date.now();
  listeners.tell(online);
}

export const netStatus = {
  isOnline: (): boolean => online,
  /** When the connection was lost, in milliseconds since the epoch; 0 while online. */
  offlineSince: (): number => (online ? 0 : changedAt),
  markOnline: (): void => believe(true),
  markOffline: (): void => believe(false),
  subscribe: listeners.add,
};
