import { SHOP_NAME } from '../../foundation/config';
import { rupees } from '../../foundation/texts/amounts';
import { sanitizedLine } from '../../foundation/texts/text';
import { mapSearchLink } from '../../foundation/links/outsideLinks';
import { amountToCollect, paymentLabel } from '../orderFacts';
import { deliveryTermLines } from './deliveryTermLines';
import { giftReceiver, type Order, type OrderItem } from '../../foundation/records/orderRecords';
import { orderMapTarget } from '../../places/orderPlace';

const RULE = '━'.repeat(20);

const lineText = ({ product_name, weight_label, quantity }: OrderItem): string =>
  sanitizedLine`• ${`${product_name}${weight_label ? ` (${weight_label})` : ''}`} × ${quantity}`;

/** Who receives the order: the receiver of a gift, or else the customer. */
function customerOf(order: Order): { name: string; phone: string } {
  const { customer_name: customer, customer_mobile } = order;
  const receiver = giftReceiver(order);
  return receiver
    ? { name: `${receiver.name} (Gift from ${customer})`, phone: receiver.mobile }
    : { name: customer || 'Customer', phone: customer_mobile };
}

function amountText(order: Order): string {
  const due = amountToCollect(order);
  const why = paymentLabel(order) === 'UDHAAR' ? 'UDHAAR' : 'ALREADY PAID / PREPAID';
  return due > 0
    ? `💵 *${rupees(due)}* (COLLECT CASH ON DELIVERY)`
    : `✅ *₹0* (${why} — DO NOT COLLECT CASH)`;
}

/** The WhatsApp text with everything that the rider needs to deliver an order. */
export function buildOrderShareText(order: Order, lines?: OrderItem[]): string {
  const { name, phone } = customerOf(order);
  const place = orderMapTarget(order);
  const items = lines?.length ? lines : (order.items ?? []);
  return [
    '🛵 *KVR DELIVERY ORDER DETAILS*',
    RULE,
    sanitizedLine`📦 *Order:* ${order.order_no || `#${order.id}`} (${(order.channel || 'web').toUpperCase()})`,
    sanitizedLine`👤 *Customer:* ${name}`,
    ...(phone ? [sanitizedLine`📞 *Phone:* ${phone}`] : []),
    // Without an amount to collect, leave out the delivery charge: the receiver of a gift must not learn its price.
    ...deliveryTermLines(amountToCollect(order) ? order : { ...order, delivery_charge: 0 }),
    '📍 *Delivery Address:*',
    sanitizedLine`${order.delivery_address || 'Store Pickup / Counter Delivery'}`,
    ...(place ? ['🗺️ *Live GPS Map Location:*', mapSearchLink(place), ''] : []),
    '🛍️ *Items to Deliver:*',
    ...(items.length ? items.map(lineText) : [sanitizedLine`• ${order.items_summary || '1 Package'}`]),
    RULE,
    '💰 *AMOUNT TO COLLECT:*',
    amountText(order),
    RULE,
    ...(order.notes ? [sanitizedLine`📝 *Special Instructions:* ${order.notes}`, ''] : []),
    `🏪 *${SHOP_NAME}*`,
  ].join('\n');
}
