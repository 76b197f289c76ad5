import { clockLabel, DAY_MS, dayInIndia, dayOfServerTime } from '../../foundation/texts/time';
import { isOrderFinished, type Order } from '../../foundation/records/orderRecords';
import { joinWithDots } from '../../foundation/texts/text';
import {
  assignedRiderOf,
  deliveryMethodOf,
  DUE_NOW_MS,
  isOnRoad,
  needsPacker,
  orderHolderName,
  orderHolderOf,
  scheduledTimeOf,
  waitingMinutes,
} from '../orderFacts';
import { hasPin } from '../../places/orderPlace';
import { rupees } from '../../foundation/texts/amounts';

const PREP_MINUTES = 20;

export const orderLabel = ({ order_no, id }: Order): string => order_no || `Order #${id}`;

export const orderTotalLabel = (order: Order): string => rupees(order.total_amount || 0);

export const hasAddress = (order: Order): boolean => !!order.delivery_address || hasPin(order);

/** 0 within the promised time, 1 up to twice that time, 2 beyond. */
export function packingLateness(order: Order, now: number): 0 | 1 | 2 {
  const minutes = waitingMinutes(order, now) ?? 0;
  const promised = order.prep_minutes || PREP_MINUTES;
  if (minutes <= promised) return 0;
  return minutes <= 2 * promised ? 1 : 2;
}

/**
 * The words before the holder's name. A finished pickup reads "Packed by", because "Taken by" would mean that the
 * packer took the customer's money.
 */
function holdingWord(order: Order): string {
  if (isOnRoad(order)) return 'With';
  return isOrderFinished(order) && order.packed_by && !assignedRiderOf(order).id ? 'Packed by' : 'Taken by';
}

/**
 * Who has the order and for how long, or how long it has been waiting for a packer. Null if nobody has it and no
 * packer is needed now.
 */
export function orderHolderText(order: Order, staffId: number, now: number): string | null {
  const minutes = waitingMinutes(order, now);
  const waited = minutes === null ? '' : `${minutes}m`;
  switch (orderHolderOf(order, staffId)) {
    case 'mine':
      return joinWithDots('Yours', waited);
    case 'others':
      return joinWithDots(`${holdingWord(order)} ${orderHolderName(order)}`, waited);
    case 'free':
      if (isOnRoad(order)) return joinWithDots('No rider', waited);
      return needsPacker(order, dayInIndia(now)) ? `Waiting ${waited}`.trim() : null;
  }
}

/** When an order is due: "05:00 pm" today, "Kal …" tomorrow, otherwise with its date. */
export function orderDueLabel(order: Order, now: number): { text: string; state: 'later' | 'soon' | 'late' } {
  const due = scheduledTimeOf(order) ?? new Date(now);
  const day = dayInIndia(due.getTime());
  const [, month, date] = day.split('-').map(Number);
  const prefix =
    day === dayInIndia(now) ? '' : day === dayInIndia(now + DAY_MS) ? 'Kal ' : `${date}/${month} `;
  const left = due.getTime() - now;
  const state = isOrderFinished(order) || left >= DUE_NOW_MS ? 'later' : left < 0 ? 'late' : 'soon';
  return { text: prefix + clockLabel(due), state };
}

/** Whether a packed pickup has been waiting in the shop since an earlier day. */
export function pickupNotCollected(
  order: Pick<Order, 'order_type' | 'status' | 'packed_at'>,
  now: number,
): boolean {
  const packedOn = dayOfServerTime(order.packed_at);
  const waits = deliveryMethodOf(order) === 'pickup' && order.status === 'ready';
  return waits && !!packedOn && packedOn !== dayInIndia(now);
}
