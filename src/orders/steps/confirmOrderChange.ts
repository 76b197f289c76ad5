import type { AwaitedQuestion } from '../../foundation/alerts/alertStore';
import { confirmWithLatest } from '../../foundation/forms/confirmWithLatest';
import { openTelephone } from '../../foundation/links/outsideLinks';
import type { Order } from '../../foundation/records/orderRecords';
import { fetchFreshOrder } from '../ordersClient';
import { workOwnerId } from '../../foundation/session/workOwner';
import { assignedRiderOf, isOnRoad, orderHolderOf } from '../orderFacts';
import { type DisplayedOrder, orderProgressNote } from './orderProgressNote';

/** Returns the question, or "yes" if there is nothing to ask. `progress` says who has continued with the order. */
export type MakeChangeQuestion = (progress: string, order: Order) => AwaitedQuestion<'yes'> | 'yes';

/**
 * Asks before a change that cannot be undone, based on the order's latest state. If a colleague is on the road with
 * it, they can be called first.
 */
export async function confirmOrderChange(seen: DisplayedOrder, ask: MakeChangeQuestion): Promise<boolean> {
  let rider = '';
  const answer = await confirmWithLatest<DisplayedOrder, 'yes' | 'call'>(
    seen,
    () => fetchFreshOrder(seen.order.id),
    (now) => {
      const { order } = now;
      const question = ask(orderProgressNote(now), order);
      const isOthers = isOnRoad(order) && orderHolderOf(order, Number(workOwnerId())) === 'others';
      const { name, mobile } = assignedRiderOf(order);
      rider = (isOthers && mobile) || '';
      if (question === 'yes' || !rider || !question.answers.yes) return question;
      return { ...question, answers: { call: `Call ${name}`, ...question.answers } };
    },
  );
  if (answer === 'call') void openTelephone(rider);
  return answer === 'yes';
}
