import { isFinished, type Order } from '../../foundation/records/orderRecords';
import { dotted } from '../../foundation/texts/text';
import type { OrderDetail } from '../ordersClient';
import { statusTitle } from '../orderWords';

/** An order as somebody has it before them: the lists tell nothing of its past. */
export type SeenOrder = { order: Order } & Partial<Pick<OrderDetail, 'timeline'>>;

export const isOnRoad = ({ status }: Pick<Order, 'status'>): boolean =>
  status === 'out_for_delivery' || status === 'rider_arrived';

/** Its rider may have stood at the door when somebody cancelled it. */
export const isBroughtBack = ({ status, delivery_boy_id, packed_at }: Order): boolean =>
  status === 'cancelled' && !!delivery_boy_id && !!packed_at;

/** Who has gone on with an order, for whoever is about to change it; empty while nobody has. */
export function standingOf({ order, timeline = [] }: SeenOrder): string {
  const { status, packed_by_name: packer, rider_name: rider } = order;
  if (isOnRoad(order)) return rider ? `${rider} is on the road with it.` : 'It has left the shop.';
  if (status === 'ready') return `${packer || 'Somebody'} has packed it.`;
  return isFinished(order) ? dotted(statusTitle(status), timeline.at(-1)?.note) : '';
}
