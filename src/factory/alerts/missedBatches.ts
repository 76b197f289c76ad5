import { newestWins } from '../../foundation/data/newestWins';
import { netStatus } from '../../foundation/requests/netStatus';
import { isBoss, isGranted } from '../../foundation/session/permissions';
import { getUser } from '../../foundation/session/session';
import type { StaffUser } from '../../foundation/session/staffRecord';
import { whileSignedIn } from '../../foundation/session/whileSignedIn';
import { singleFlight } from '../../foundation/turns/singleFlight';
import { dayInIndia, isRecent } from '../../foundation/texts/time';
import { startPolling } from '../../foundation/data/usePolling';
import { useHeldCards } from '../../ringing/heldCards';
import { onIncomingFactoryBatch } from '../../ringing/notificationEvents';
import { startIncomingFactoryBatchRing } from '../../ringing/rings';
import { loadFactoryBatches } from '../batch/batches';
import { isBatchWaiting } from '../../foundation/records/batchStatus';
import type { FactoryBatch } from '../../foundation/records/factoryBatch';
import { clock } from '../../platform/clock';

const CHECK_MS = 180_000;
const REST_MS = 180_000;

/** When each batch has last called somebody on this phone. */
const calledAt = new Map<number, number>();
onIncomingFactoryBatch.add(({ id }) => void calledAt.set(id, clock.now()));

const COOKS = ['factory', 'production', 'factory_staff'];

/** Whose batch it is to make: whom it was given to, else everybody's in the factory. */
function isMine(
  { assigned_staff_ids: ids }: FactoryBatch,
  { salesman_id, role, permissions }: StaffUser,
): boolean {
  if (ids.length) return ids.includes(Number(salesman_id));
  return !isBoss(role) && (COOKS.includes(role.toLowerCase()) || isGranted(permissions, 'page_factory'));
}

/** Wanted today or earlier, or at no special time. */
const isDue = ({ ready_by }: FactoryBatch): boolean => !ready_by || ready_by.slice(0, 10) <= dayInIndia();

const urgency = ({ is_late, priority }: FactoryBatch): number =>
  (is_late ? 4 : 0) + (priority === 'urgent' ? 2 : priority === 'high' ? 1 : 0);

/** Nobody is called at night. */
const isWorkingHour = (): boolean => {
  const hour = new Date(clock.now()).getHours();
  return hour >= 8 && hour < 22;
};

/** Dropped when the person leaves: nobody else is called for them. */
const checks = newestWins();

/** Calls the person again for a batch that still waits for them. */
export const checkMissedFactoryBatches = singleFlight(async (): Promise<void> => {
  if (!netStatus.isOnline() || !isWorkingHour()) return;
  const isWanted = checks.ask();
  const user = await getUser();
  if (!user) return;
  const batches = await loadFactoryBatches().catch(() => []);
  // Without a connection the list is an old one: somebody may have accepted the batch long ago.
  if (!netStatus.isOnline() || !isWanted()) return;
  const missed = batches.filter(
    (batch) =>
      isBatchWaiting(batch.status) &&
      !batch.cancelled_at &&
      isDue(batch) &&
      isMine(batch, user) &&
      !isRecent(calledAt.get(batch.id) ?? 0, REST_MS),
  );
  // Its voice tells of the batch on the open card, which stays until it is answered.
  const [open] = useHeldCards.getState().batches;
  const first =
    missed.find(({ id }) => id === open?.id) ??
    [...missed].sort((one, other) => urgency(other) - urgency(one))[0];
  if (!first) return;
  for (const { id } of missed) calledAt.set(id, clock.now());
  onIncomingFactoryBatch.tell(first);
  startIncomingFactoryBatchRing(first);
});

whileSignedIn(() => {
  const check = (): void => void checkMissedFactoryBatches().catch(() => {});
  const ends = [startPolling(check, CHECK_MS), netStatus.onReturn(check), checks.drop];
  return () => ends.forEach((end) => end());
});
