import { appState } from '../../platform/appState';
import { listenerSet } from '../turns/listenerSet';
import { netStatus } from '../requests/netStatus';
import { whileSignedIn } from '../session/whileSignedIn';
import { singleFlight } from '../turns/singleFlight';
import { outbox } from './outbox';

/** A bill that was refused is refused again as long as nobody has done anything about it. */
export type HowToReplay = { refusedToo?: boolean };

type Replay = (how?: HowToReplay) => Promise<{ synced: number; failed: number }>;

let replay: Replay | undefined;

/** The counter hands over how its queued bills and prints are sent. */
export function replayBills(how: Replay): void {
  replay = how;
}

/** Hears when a sync begins and when it has ended. */
const listeners = listenerSet<[]>();
let isRunning = false;

function setRunning(next: boolean): void {
  isRunning = next;
  listeners.tell();
}

export const syncStatus = { isRunning: (): boolean => isRunning, subscribe: listeners.add };

/**
 * Sends everything that waits on the phone: the counter's bills and prints, then the outbox. Each step
 * stops by itself when the connection fails. Whoever calls during a sync joins it.
 */
export const syncEverything = singleFlight(
  async (how?: HowToReplay): Promise<{ applied: number; failed: number }> => {
    setRunning(true);
    const bills = await replay?.(how).catch(() => undefined);
    const jobs = await outbox.flush().catch(() => undefined);
    setRunning(false);
    return {
      applied: (bills?.synced ?? 0) + (jobs?.applied ?? 0),
      failed: (bills?.failed ?? 0) + (jobs?.failed ?? 0),
    };
  },
);

netStatus.onReturn(() => {
  // One that is under way may have given up before the line came back: another follows it.
  if (isRunning) void syncEverything().then(() => syncEverything());
  else void syncEverything();
});

const SYNC_EVERY_MS = 60_000;

whileSignedIn(() => {
  // An earlier run, or a sign-in that ended, may have left work waiting.
  void syncEverything();
  const unsubscribe = appState.subscribe((inFront) => inFront && void syncEverything());
  // A back office in trouble turns sales away without the connection ever being lost.
  const resend = setInterval(
    () => netStatus.isOnline() && void syncEverything({ refusedToo: false }),
    SYNC_EVERY_MS,
  );
  return () => {
    unsubscribe();
    clearInterval(resend);
  };
});
