import { netStatus } from '../requests/netStatus';
import { singleFlight } from '../turns/singleFlight';
import { testConnection } from './testConnection';

/** Shared, as several parts of a page may wait at the same time. */
const checkConnection = singleFlight(() => testConnection(8_000).catch(() => {}));

/** Calls back once, when the connection is back. Returns the function that cancels this. */
export function callOnReconnect(callback: () => void): () => void {
  let isCancelled = false;
  const unsubscribe = netStatus.onReconnect(() => {
    cancel();
    callback();
  });
  function cancel(): void {
    isCancelled = true;
    unsubscribe();
  }
  // Some requests fail without marking the app offline, and then no reconnect would be announced. So check the
  // connection now.
  if (netStatus.isOnline()) void checkConnection().then(() => isCancelled || netStatus.announceReconnect());
  return cancel;
}
