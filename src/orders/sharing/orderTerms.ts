import { rupees } from '../../foundation/texts/amounts';
import { lineWith } from '../../foundation/texts/text';
import type { Order } from '../../foundation/records/orderRecords';
import { wantedText } from '../orderFacts';

type Agreed = Parameters<typeof wantedText>[0] & Pick<Order, 'delivery_charge'>;

/** Lines for the rider about an order's delivery day and the delivery charge in its total. */
export function orderTerms(order: Agreed): string[] {
  const wanted = wantedText(order);
  return [
    ...(wanted ? [lineWith`🕒 *When:* ${wanted}`] : []),
    ...(order.delivery_charge > 0
      ? [`🚚 *Delivery Charge:* ${rupees(order.delivery_charge)} (included)`]
      : []),
  ];
}
