import { clockLabel, dayInIndia, dayOfTime, readServerTime } from '../../foundation/texts/time';
import { isFinished, isWaiting, type Order } from '../../foundation/records/orderRecords';
import { holderOf, minutesOf } from '../packing/packRules';
import { hasPin } from '../../places/orderPlace';
import { rupees } from '../../foundation/texts/amounts';

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;
const PREP_MINUTES = 20;

export const orderLabel = ({ order_no, id }: Order): string => order_no || `Order #${id}`;

export const totalLabel = (order: Order): string => rupees(order.total_amount || 0);

export const hasAddress = (order: Order): boolean => !!order.delivery_address || hasPin(order);

/** 0 within the promised time, 1 within twice of it, 2 beyond. */
export function latenessOf(order: Order, now: number): 0 | 1 | 2 {
  const minutes = minutesOf(order, now);
  const promised = order.prep_minutes || PREP_MINUTES;
  if (isFinished(order) || minutes <= promised) return 0;
  return minutes <= 2 * promised ? 1 : 2;
}

/** Whose order it is: whoever accepted it, else whom it was given to. */
export const holderOnBoard = ({ accepted_by, assigned_to }: Order, staffId: number) =>
  holderOf({ assigned_to: accepted_by || assigned_to || 0 }, staffId);

/** Somebody else packs it, or is about to. */
export const isHeldByOther = (order: Order, staffId: number): boolean =>
  holderOnBoard(order, staffId) === 'others' && (isWaiting(order) || order.status === 'preparing');

export const holderName = (order: Order): string => order.assigned_staff_name || 'Another staff';

/** Who holds an order and for how long; null where nobody has to. */
export function holderText(order: Order, staffId: number, now: number): string | null {
  const minutes = `${minutesOf(order, now)}m`;
  const since = isFinished(order) ? '' : ` · ${minutes}`;
  const { packed_by_name: packer, assigned_staff_name: name } = order;
  switch (holderOnBoard(order, staffId)) {
    case 'mine':
      return `Yours${since}${packer && packer !== name ? ` · packed by ${packer}` : ''}`;
    case 'others':
      return `Taken by ${holderName(order)}${since}`;
    case 'free':
      return isWaiting(order) ? `Waiting ${minutes}` : null;
  }
}

/** Below this an order is for now, however it was scheduled. */
const AHEAD_MS = 45 * MINUTE_MS;

export function isScheduledAhead({ scheduled_at, created_at }: Order): boolean {
  const scheduled = readServerTime(scheduled_at);
  const created = readServerTime(created_at);
  return !!scheduled && !(created && scheduled.getTime() - created.getTime() < AHEAD_MS);
}

/** When an order is due: "17:00" today, "Kal …" tomorrow, else with its date. */
export function dueLabel(order: Order, now: number): { text: string; state: 'later' | 'soon' | 'late' } {
  const due = readServerTime(order.scheduled_at) ?? new Date(now);
  const day = dayInIndia(due.getTime());
  const [, month, date] = day.split('-').map(Number);
  const prefix =
    day === dayInIndia(now) ? '' : day === dayInIndia(now + DAY_MS) ? 'Kal ' : `${date}/${month} `;
  const left = due.getTime() - now;
  const state = isFinished(order) || left >= AHEAD_MS ? 'later' : left < 0 ? 'late' : 'soon';
  return { text: prefix + clockLabel(due), state };
}

/** Whether a pickup stands packed in the shop since an earlier day. */
export function pickupNotCollected(
  order: Pick<Order, 'order_type' | 'status' | 'packed_at'>,
  now: number,
): boolean {
  const packedOn = dayOfTime(order.packed_at);
  const waits = order.order_type === 'pickup' && order.status === 'ready';
  return waits && !!packedOn && packedOn !== dayInIndia(now);
}

/** A rider has to find the place, and only words say where it is. */
export const needsPin = (order: Order): boolean =>
  order.order_type !== 'pickup' &&
  order.fulfillment_type !== 'courier' &&
  !hasPin(order) &&
  !isFinished(order);
