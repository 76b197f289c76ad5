import { useEffect, useRef, useState } from 'react';
import { askStaff, tell, tellDone, tellFailure, tellMissing } from '../foundation/alerts/alertStore';
import { tellNotBooked } from '../foundation/alerts/tellNotBooked';
import { wholeRupees } from '../foundation/texts/amounts';
import { isNetworkError, isRefusal, isSignedOutRefusal, reasonOf } from '../foundation/requests/failures';
import { useOneAtATime } from '../foundation/turns/useOneAtATime';
import type { Order, Rider } from '../foundation/records/orderRecords';
import { fetchOrdersNow } from '../orders/ordersClient';
import { hasPin } from '../places/orderPlace';
import { haptics } from '../platform/haptics';
import {
  cashOf,
  cashToCollect,
  type Drop,
  dropOf,
  dropsText,
  isNameless,
  nameOf,
  questionOn,
  waitsForRider,
} from './drops';
import { createDeliveryRun, isRunAgain, type PickupPoint } from './runsClient';
import { dropsIn, howItEnded, noteInDoubt, type RunInDoubt, runsInDoubt, settleRuns } from './runsInDoubt';
type Run = { pickup: PickupPoint; rider: Rider | undefined; drops: Drop[] };

type Options = Run & {
  /** The whole route is on its way, and must not be sent again. */
  onSent: () => void;
  /** A part of the run was sent, or nobody waits for these drops any more. */
  onGone: (drops: Drop[]) => void;
  /** A drop has to be seen to first. */
  onNameless: (drop: Drop) => void;
};

/** So long a run waits for pins that are looked up. The search may take longer, and the rider as well. */
const PINS_MS = 8000;
const LOOK_MS = 100;

const isBeingPlaced = (drop: Drop): boolean => !hasPin(drop) && !!drop.search;

function tellSent({ rider, drops }: Pick<RunInDoubt, 'rider' | 'drops'>, run_number = ''): void {
  haptics.success();
  const cash = cashToCollect(drops);
  const collect = cash ? ` · collect ${wholeRupees(cash)}` : '';
  // No order waits for this money: unless somebody enters it, its customer is asked for it again.
  const dues = drops
    .filter((drop) => !drop.order_id && cashOf(drop))
    .map((drop) => `\n${nameOf(drop)}: ${wholeRupees(cashOf(drop))}`);
  const toEnter = dues.length ? `\n\nWhen the rider brings it, enter under Payment In:${dues.join('')}` : '';
  tellDone(
    `Sent to ${rider.name}`,
    `Run ${run_number} · ${dropsText(drops.length)}${collect}.\nCustomers get the tracking link on WhatsApp.${toEnter}`,
    [{ text: 'Done' }],
  );
}

/** Checks a run and sends it out, once. */
export function useSendRun({ pickup, rider, drops, onSent, onGone, onNameless }: Options) {
  const { running, start } = useOneAtATime('delivery run');
  /** It waits for pins that are looked up. */
  const [isPlacing, setPlacing] = useState(false);
  /** A customer's pin may come in while somebody is still asked whether to send without it. */
  const latest = useRef<Run>({ pickup, rider, drops });
  useEffect(() => {
    latest.current = { pickup, rider, drops };
  }, [pickup, rider, drops]);

  /** Null when nothing can be sent now. If only they cannot be read, a first run goes out as it was planned. */
  async function readOrders(isFirst: boolean): Promise<Order[] | null> {
    try {
      return await fetchOrdersNow();
    } catch (error) {
      if (isFirst && !isNetworkError(error)) return [];
      haptics.error();
      tellFailure('Not sent', reasonOf(error, 'The orders could not be read.'));
      return null;
    }
  }

  /** Takes out of the route what no longer waits for a rider, and answers whether there was any. */
  function leaveGone(planned: Drop[], orders: Order[]): boolean {
    const gone = planned.filter(({ order_id }) =>
      orders.some((order) => order.id === order_id && !waitsForRider(order)),
    );
    if (!gone.length) return false;
    tell(
      `${dropsText(gone.length)} left the route`,
      `${gone.map(({ order_no }) => order_no).join(', ')}: already with a rider, or not to be delivered any more. Look at the rest and send it.`,
    );
    onGone(gone);
    return true;
  }

  /** Only the rider can tell whether these are out. */
  function askFirst(run: RunInDoubt, count: number): void {
    const { name } = run.rider;
    haptics.error();
    askStaff(
      `Ask ${name} first`,
      `Nobody answered when ${dropsText(count)} of this route went to ${name}, who may be on the way already. Sent now, the same goods would go out twice.`,
      [
        { text: 'Cancel', style: 'cancel' },
        {
          text: 'Send Anyway',
          onPress: () => {
            settleRuns([run]);
            send();
          },
        },
      ],
    );
  }

  async function sendOut({ pickup: from, rider: who, drops: planned }: Run): Promise<void> {
    if (!who) return;
    const doubts = await runsInDoubt(planned);
    // While the run was planned a colleague may have sent an order out, and a customer may have paid.
    const orders = await readOrders(!doubts.length);
    if (!orders) return;
    settleRuns(doubts.filter((run) => howItEnded(run, orders) === 'not sent'));
    const out = doubts.find((run) => howItEnded(run, orders) === 'out');
    if (out) {
      settleRuns([out]);
      tellSent(out);
      const gone = dropsIn(out, planned);
      return gone.length === planned.length ? onSent() : onGone(gone);
    }
    const orderOf = new Map(orders.map((order) => [order.id, order]));
    if (leaveGone(planned, orders)) return;
    const earlier = doubts.find((run) => !howItEnded(run, orders));
    const again = earlier && dropsIn(earlier, planned);
    if (again) {
      // Just as it was sent it counts once, and the rest waits.
      const isRepeated =
        earlier.rider.id === who.id && (await isRunAgain({ pickup: from, rider_id: who.id, stops: again }));
      if (!isRepeated) return askFirst(earlier, again.length);
    }
    const stops = (again ?? planned).map((drop) => {
      const order = orderOf.get(drop.order_id ?? 0);
      if (!order) return drop;
      const { amount_to_collect, payment_mode, isCredit } = dropOf(order);
      return { ...drop, amount_to_collect, payment_mode, isCredit };
    });
    const doubt = earlier ?? noteInDoubt(who, stops);
    try {
      const { run_number } = await createDeliveryRun({ pickup: from, rider_id: who.id, stops });
      settleRuns(await runsInDoubt(stops));
      tellSent({ rider: who, drops: stops }, run_number);
      if (stops.length === planned.length) onSent();
      else onGone(stops);
    } catch (error) {
      // Whoever has to sign in again first has heard nothing of the earlier try.
      if (isRefusal(error) && !(earlier && isSignedOutRefusal(error))) settleRuns([doubt]);
      // A colleague may have sent one of them in the same moment.
      const now = isRefusal(error) ? await fetchOrdersNow().catch(() => []) : [];
      if (!leaveGone(planned, now)) throw error;
    }
  }

  const sendNow = (): Promise<void> =>
    sendOut(latest.current).catch((error: unknown) =>
      tellNotBooked(error, 'Not sent', 'Could not create the delivery run.'),
    );
  const send = (): void => void start(sendNow);

  async function awaitPins(): Promise<void> {
    const end = performance.now() + PINS_MS;
    setPlacing(true);
    while (latest.current.drops.some(isBeingPlaced) && performance.now() < end)
      await new Promise((resolve) => setTimeout(resolve, LOOK_MS));
    setPlacing(false);
  }

  async function checkPins(): Promise<void> {
    if (drops.some(isBeingPlaced)) await awaitPins();
    const open = latest.current.drops.filter((drop) => !hasPin(drop));
    const unpinned = open.length;
    if (!unpinned) return sendNow();
    const lost = open.filter(({ delivery_address }) => !delivery_address.trim()).map(nameOf);
    askStaff(
      `${dropsText(unpinned)} ${unpinned === 1 ? 'has' : 'have'} no pin`,
      lost.length
        ? `There is no address either for ${lost.join(', ')}.`
        : 'The rider gets only the address text for those.',
      [
        { text: 'Fix First', style: 'cancel' },
        { text: 'Send Anyway', onPress: send },
      ],
    );
  }

  function check(): void {
    const nameless = drops.findIndex(isNameless);
    const unclear = drops.findIndex((drop) => questionOn(drop) !== '');
    const open = unclear < 0 ? nameless : unclear;
    if (open < 0) return void start(checkPins);
    if (unclear >= 0) tellMissing(`Drop ${unclear + 1}`, questionOn(drops[unclear]!));
    else tellMissing(`Drop ${nameless + 1} has no customer`, 'Add a name or a mobile number.');
    onNameless(drops[open]!);
  }

  return { isSending: running, isPlacing, send: check };
}
