import { showErrorAlert, showQuestionAlert, showSuccessAlert } from '../../foundation/alerts/alertStore';
import { lastTenDigits } from '../../foundation/texts/mobile';
import { openMapSearch, openTelephone, openWhatsApp } from '../../foundation/links/outsideLinks';
import { describeError } from '../../foundation/requests/failures';
import { runUnlessLocked } from '../../foundation/turns/useNamedLock';
import { haptics } from '../../platform/haptics';
import { giftReceiver, type Order, type OrderItem } from '../../foundation/records/orderRecords';
import { assignedRiderOf } from '../orderFacts';
import type { OrderWords } from '../orderWords';
import { orderMapTarget } from '../../places/orderPlace';
import { printOrderThermal } from './printOrder';
import { buildOrderShareText } from './riderText';

export async function openOrderMap(order: Order): Promise<void> {
  const place = orderMapTarget(order);
  if (place && !(await openMapSearch(place))) showErrorAlert('Error', 'Could not open Google Maps.');
}

/** Calls the customer. For a gift it first asks whom to call, because the receiver may not know of the gift yet. */
export function callCustomer(order: Order): void {
  const { customer_name: giver, customer_mobile } = order;
  const receiver = giftReceiver(order);
  if (!receiver) return void openTelephone(customer_mobile);
  showQuestionAlert('Gift order', `${receiver.name} ko shayad abhi pata nahi. ${giver} ne bheja hai.`, [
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
  const { name, mobile } = assignedRiderOf(order);
  if (!lastTenDigits(mobile)) return sendOrderText(order, lines);
  haptics.light();
  showQuestionAlert(
    'WhatsApp Share',
    `Send delivery details to assigned rider (${name}) or choose another contact?`,
    [
      { text: `Send to ${name}`, onPress: () => void openOrderText(order, lines, mobile) },
      { text: words.anyContact, onPress: () => void openOrderText(order, lines) },
      { text: 'Cancel', style: 'cancel' },
    ],
  );
}

/**
 * Prints on the shop's receipt printer and says how it went. `done` is the message for success. Further taps are
 * ignored until the printer has the job.
 */
export const printOrderSlip = (orderId: number, kind: 'bill' | 'kot', done: string): Promise<void> =>
  runUnlessLocked(`print ${kind} ${orderId}`, async () => {
    haptics.light();
    try {
      const outcome = await printOrderThermal(orderId, kind);
      haptics.success();
      showSuccessAlert(
        'Thermal Print',
        outcome === 'sent' ? done : 'It is printed once the connection is back.',
      );
    } catch (error) {
      showErrorAlert(`Print Error · #${orderId}`, describeError(error, 'Could not queue print'));
    }
  });
