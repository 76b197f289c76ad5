import { netStatus } from '../requests/netStatus';
import { salesPost } from '../requests/transport';
import { whileSignedIn } from '../session/whileSignedIn';

const EVERY_MS = 30_000;

/** Any small question will do: its answer marks the app online, which also sends what waits. */
export const probe = (timeoutMs: number): Promise<unknown> =>
  salesPost('kq_get_availability', {}, { timeoutMs });

const look = (timeoutMs: number): void => void probe(timeoutMs).catch(() => {});

/** While the app believes itself offline it looks for the back office, as nobody else may be asking. */
whileSignedIn(() => {
  let timer: ReturnType<typeof setInterval> | undefined;
  const hear = (online: boolean): void => {
    clearInterval(timer);
    if (!online) timer = setInterval(() => look(8_000), EVERY_MS);
  };
  hear(netStatus.isOnline());
  const unsubscribe = netStatus.subscribe(hear);
  look(6_000);
  return () => {
    unsubscribe();
    clearInterval(timer);
  };
});
