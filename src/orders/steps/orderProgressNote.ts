import { isOrderFinished, type Order } from '../../foundation/records/orderRecords';
import { joinWithDots } from '../../foundation/texts/text';
import type { OrderDetail } from '../ordersClient';
import { workOwnerId } from '../../foundation/session/workOwner';
import { isOnRoad, orderHolderName, orderHolderOf, packerOf } from '../orderFacts';
import { statusTitle } from '../orderWords';

/** An order as the person sees it. Lists come without the timeline. */
export type DisplayedOrder = { order: Order } & Partial<Pick<OrderDetail, 'timeline'>>;

/** Says who has already continued with an order, for a question before it is changed. Empty if nobody has. */
export function orderProgressNote({ order, timeline = [] }: DisplayedOrder): string {
  const { status } = order;
  if (isOnRoad(order)) {
    const holder = orderHolderOf(order, Number(workOwnerId()));
    if (holder === 'free') return 'It has left the shop.';
    return holder === 'mine'
      ? 'You are on the road with it.'
      : `${orderHolderName(order)} is on the road with it.`;
  }
  if (status === 'ready') return `${packerOf(order).name || 'Somebody'} has packed it.`;
  return isOrderFinished(order) ? joinWithDots(statusTitle(status), timeline.at(-1)?.note) : '';
}
