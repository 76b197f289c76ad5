import { syncEverything } from '../foundation/offline/sync';
import { netStatus } from '../foundation/requests/netStatus';
import { salesPost } from '../foundation/requests/transport';
import { startHeartbeat, stopHeartbeat } from '../foundation/session/heartbeat';
import { onSignedIn } from '../foundation/session/session';
import { appState } from '../platform/appState';
// Hands the sync its way of sending bills: the counter's page may not have been opened yet.
import '../pos/billing';
import { refreshCatalogIfStale } from '../pos/catalogue';

const PROBE_EVERY_MS = 30_000;
const SYNC_EVERY_MS = 60_000;

/** Any small question will do: its answer marks the app online, which also sends what waits. */
const probe = (timeoutMs: number): void => {
  salesPost('kq_get_availability', {}, { timeoutMs }).catch(() => {});
};

/** While the app believes itself offline it looks for the back office, as nobody else may be asking. */
function probeWhileOffline(): () => void {
  let timer: ReturnType<typeof setInterval> | undefined;
  const hear = (online: boolean): void => {
    clearInterval(timer);
    if (!online) timer = setInterval(() => probe(8_000), PROBE_EVERY_MS);
  };
  hear(netStatus.isOnline());
  const unsubscribe = netStatus.subscribe(hear);
  return () => {
    unsubscribe();
    clearInterval(timer);
  };
}

/**
 * What keeps the phone in step with the back office as long as somebody is signed in: presence, the
 * staff record, what waits to be sent, the catalogue. Answers its end.
 */
export function startServices(refreshStaff: () => void): () => void {
  startHeartbeat();
  refreshStaff();
  probe(6_000);
  // An earlier run may have left work waiting.
  void syncEverything();
  const stopProbing = probeWhileOffline();
  // A back office in trouble turns sales away without the connection ever being lost.
  const resend = setInterval(() => netStatus.isOnline() && void syncEverything(), SYNC_EVERY_MS);
  const catchUp = (): void => {
    refreshStaff();
    void syncEverything();
    refreshCatalogIfStale()?.catch(() => {});
  };
  const unsubscribe = [appState.subscribe((inFront) => inFront && catchUp()), onSignedIn.add(catchUp)];
  return () => {
    for (const stop of unsubscribe) stop();
    clearInterval(resend);
    stopProbing();
    stopHeartbeat();
  };
}
