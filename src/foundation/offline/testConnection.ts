import { netStatus } from '../requests/netStatus';
import { salesPost } from '../requests/transport';
import { runWhileSignedIn } from '../session/runWhileSignedIn';

const RETRY_MS = 30_000;

/**
 * Sends a small request to test the connection. Any response marks the app online, which also sends the waiting
 * changes.
 */
export const testConnection = (timeoutMs: number): Promise<unknown> =>
  salesPost('kq_get_availability', {}, { timeoutMs });

const check = (timeoutMs: number): void => void testConnection(timeoutMs).catch(() => {});

/**
 * Tests the connection at the start, and regularly while the app is offline, because there may be no other request that
 * would notice the reconnect.
 */
runWhileSignedIn(() => {
  let timer: ReturnType<typeof setInterval> | undefined;
  const update = (online: boolean): void => {
    clearInterval(timer);
    if (!online) timer = setInterval(() => check(8_000), RETRY_MS);
  };
  update(netStatus.isOnline());
  const unsubscribe = netStatus.subscribe(update);
  check(6_000);
  return () => {
    unsubscribe();
    clearInterval(timer);
  };
});
