import { askStaff, tellDone, tellFailure } from '../../foundation/alerts/alertStore';
import { lastTen } from '../../foundation/texts/mobile';
import { openMapSearch, openTelephone, openWhatsApp } from '../../foundation/links/outsideLinks';
import { reasonOf } from '../../foundation/requests/failures';
import { oneAtATime } from '../../foundation/turns/useOneAtATime';
import { haptics } from '../../platform/haptics';
import { type Order, type OrderItem, receiverOf } from '../../foundation/records/orderRecords';
import { carrierOf } from '../orderFacts';
import type { OrderWords } from '../orderWords';
import { mapPlaceOf } from '../../places/orderPlace';
import { printOrderThermal } from './printOrder';
import { buildOrderShareText } from './riderText';

export async function openOrderMap(order: Order): Promise<void> {
  const place = mapPlaceOf(order);
  if (place && !(await openMapSearch(place))) tellFailure('Error', 'Could not open Google Maps.');
}

/** Calls the customer. For a gift it first asks whom to call, because the receiver may not know of the gift yet. */
export function callCustomer(order: Order): void {
  const { customer_name: giver, customer_mobile } = order;
  const receiver = receiverOf(order);
  if (!receiver) return void openTelephone(customer_mobile);
  askStaff('Gift order', `${receiver.name} ko shayad abhi pata nahi. ${giver} ne bheja hai.`, [
    { text: `Call ${receiver.name}`, onPress: () => void openTelephone(receiver.mobile) },
    ...(customer_mobile
      ? [{ text: `Call ${giver}`, onPress: () => void openTelephone(customer_mobile) }]
      : []),
    { text: 'Cancel', style: 'cancel' },
  ]);
}

const openOrderText = (order: Order, lines: OrderItem[] | undefined, mobile?: string): Promise<void> =>
  openWhatsApp(mobile, buildOrderShareText(order, lines), `Order ${order.order_no || order.id}`);

/** Sends the delivery details on WhatsApp, to the given number or to a contact that the person picks there. */
export function sendOrderText(order: Order, lines: OrderItem[] | undefined, mobile?: string): void {
  haptics.light();
  void openOrderText(order, lines, mobile);
}

/** Shares the delivery details, and offers to send them to the order's rider. */
export function shareOrder(order: Order, words: OrderWords, lines?: OrderItem[]): void {
  const { name, mobile } = carrierOf(order);
  if (!lastTen(mobile)) return sendOrderText(order, lines);
  haptics.light();
  askStaff('WhatsApp Share', `Send delivery details to assigned rider (${name}) or choose another contact?`, [
    { text: `Send to ${name}`, onPress: () => void openOrderText(order, lines, mobile) },
    { text: words.anyContact, onPress: () => void openOrderText(order, lines) },
    { text: 'Cancel', style: 'cancel' },
  ]);
}

/**
 * Prints on the shop's receipt printer and says how it went. `done` is the message for success. Further taps are
 * ignored until the printer has the job.
 */
export const printOrderSlip = (orderId: number, kind: 'bill' | 'kot', done: string): Promise<void> =>
  oneAtATime(`print ${kind} ${orderId}`, async () => {
    haptics.light();
    try {
      const outcome = await printOrderThermal(orderId, kind);
      haptics.success();
      tellDone('Thermal Print', outcome === 'sent' ? done : 'It is printed once the connection is back.');
    } catch (error) {
      tellFailure(`Print Error · #${orderId}`, reasonOf(error, 'Could not queue print'));
    }
  });
