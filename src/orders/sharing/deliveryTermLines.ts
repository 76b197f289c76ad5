import { rupees } from '../../foundation/texts/amounts';
import { sanitizedLine } from '../../foundation/texts/text';
import type { Order } from '../../foundation/records/orderRecords';
import { deliveryTimeText } from '../orderFacts';

type Agreed = Parameters<typeof deliveryTimeText>[0] & Pick<Order, 'delivery_charge'>;

/** Lines for the rider about an order's delivery day and the delivery charge in its total. */
export function deliveryTermLines(order: Agreed): string[] {
  const wanted = deliveryTimeText(order);
  return [
    ...(wanted ? [sanitizedLine`🕒 *When:* ${wanted}`] : []),
    ...(order.delivery_charge > 0
      ? [`🚚 *Delivery Charge:* ${rupees(order.delivery_charge)} (included)`]
      : []),
  ];
}
