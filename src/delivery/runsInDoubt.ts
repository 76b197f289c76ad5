import { notedList } from '../foundation/storage/notedList';
import { isRecent } from '../foundation/texts/time';
import type { Order, Rider } from '../foundation/records/orderRecords';
import { carrierOf } from '../orders/orderFacts';
import { type Drop, waitsForRider } from './drops';
import { keyOf } from './findPin';
import { clock } from '../platform/clock';

/** A run that was sent, and that may be out: nobody answered. */
export type RunInDoubt = { rider: Pick<Rider, 'id' | 'name'>; drops: Drop[]; at: number };

/** By then a rider is back, and whoever wants the same again means it. */
const LASTS_MS = 3 * 3_600_000;

/** They outlive the planner: whoever leaves it and types a drop anew would send the same goods twice. */
const runs = notedList<RunInDoubt>(
  '@kvr_unanswered_runs',
  (run) => typeof run?.rider?.name === 'string' && Array.isArray(run.drops),
);

const counts = ({ at }: RunInDoubt): boolean => isRecent(at, LASTS_MS);

const isSameText = (one: string, other: string): boolean => !!keyOf(one) && keyOf(one) === keyOf(other);

/** Whether two drops that were typed by hand go to the same person: nobody types one twice in the same way. */
function isSamePerson(one: Drop, other: Drop): boolean {
  if (one.order_id || other.order_id) return false;
  const [phone, another] = [one.customer_phone, other.customer_phone];
  if (phone.length === 10 && another.length === 10) return phone === another;
  return (
    isSameText(one.customer_name, other.customer_name) ||
    isSameText(one.delivery_address, other.delivery_address)
  );
}

/** Those of the planned drops that went with a run, in its order. */
export function dropsIn({ drops }: Pick<RunInDoubt, 'drops'>, planned: readonly Drop[]): Drop[] {
  const found = new Set<Drop>();
  for (const sent of drops) {
    const drop =
      planned.find(({ id }) => id === sent.id) ??
      planned.find((one) => !found.has(one) && isSamePerson(one, sent));
    if (drop) found.add(drop);
  }
  return [...found];
}

/** The runs in doubt that have any of these drops. */
export async function runsInDoubt(planned: readonly Drop[]): Promise<RunInDoubt[]> {
  await runs.load();
  return runs.now().filter((run) => counts(run) && dropsIn(run, planned).length > 0);
}

/** Notes a run that is about to be sent: the app may be closed before it hears how that ended. */
export function noteInDoubt({ id, name }: Rider, drops: readonly Drop[]): RunInDoubt {
  const run = {
    rider: { id, name },
    drops: drops.map(({ search: _search, ...drop }) => drop),
    at: clock.now(),
  };
  void runs.alter((list) => [...list.filter(counts), run]);
  return run;
}

/** It is known how they ended, or somebody has said that they do not count. */
export const settleRuns = (settled: readonly RunInDoubt[]): void =>
  void runs.alter((list) => list.filter(({ at }) => settled.every((run) => run.at !== at)));

/** What the orders of a run say: that its rider has them, that they still wait, or nothing where it has none. */
export function howItEnded(
  { rider, drops }: RunInDoubt,
  orders: readonly Order[],
): 'out' | 'not sent' | null {
  const own = orders.filter(({ id }) => drops.some(({ order_id }) => order_id === id));
  // A run goes out as a whole: one order that waits has not gone, and a colleague has sent the others.
  if (own.some(waitsForRider)) return 'not sent';
  return own.length && own.every((order) => carrierOf(order).id === rider.id) ? 'out' : null;
}
