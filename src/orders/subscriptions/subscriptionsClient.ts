import { num } from '../../foundation/texts/numbers';
import { cachedFetch, type CachedResult } from '../../foundation/offline/cache';
import { optionalList, parseId, type Row } from '../../foundation/records/rows';
import type { Id } from '../../foundation/records/ids';
import { pickTexts, textOf } from '../../foundation/texts/text';
import { requestRestrictedPath } from '../requestRestrictedPath';
import type { WriteOptions } from '../../foundation/requests/write';
import { type OrderStatus } from '../../foundation/records/orderRecords';

/** One product in a customer's subscription. Prices are in rupees, dates are YYYY-MM-DD. */
export type SubscriptionRow = ReturnType<typeof rowOf>;

/** An order that the back office made from a subscription this morning. */
export type DispatchOrder = ReturnType<typeof dispatchOrderOf>;

export type DispatchDay = {
  orders: DispatchOrder[];
  /** The goods for the next delivery day, which may be later than tomorrow. */
  due_next: SubscriptionRow[];
  next_date: string;
};

const requestSubscriptions = <T>(path: string, change?: [what: object, how: WriteOptions]) =>
  requestRestrictedPath<T>('Subscriptions', `/subscriptions${path}`, change);

const rowOf = (row: Row) => ({
  id: parseId(row.id),
  ...pickTexts(
    row,
    'customer_id',
    'customer_name',
    'customer_mobile',
    'customer_address',
    'product_name',
    'quality_name',
    'weight_label',
    'delivery_slot_label',
    'payment_preference',
    'status',
    'next_delivery_date',
  ),
  /** "weekly", "monthly", or anything else for daily. */
  schedule: textOf(row.schedule),
  /** English weekday names or days of the month, separated by commas. */
  custom_days: textOf(row.custom_days),

  /** Rupees for each delivery. */
  price: num(row.price),
  /** 2 means every second day, week or month, and so on. */
  repeated: num(row.repeated),
});

export const fetchSubscriptionRows = (): Promise<CachedResult<SubscriptionRow[]>> =>
  cachedFetch('subscriptions-all', async () =>
    optionalList(await requestSubscriptions(''))
      .map(rowOf)
      .filter(({ status }) => status !== 'cancelled'),
  );

const dispatchOrderOf = (row: Row) => ({
  id: parseId(row.id),
  ...pickTexts(
    row,
    'customer_name',
    'customer_mobile',
    'items_summary',
    'payment_mode',
    'payment_status',
    'address',
    'slot',
  ),
  status: textOf(row.status).toLowerCase() as OrderStatus,
  total: num(row.total),
});

/**
 * Today's orders and the goods for the next delivery day. Without a date, the back office decides which day is today.
 */
export function fetchDispatch(date?: string): Promise<CachedResult<DispatchDay>> {
  const query = date ? `?date=${encodeURIComponent(date)}` : '';
  return cachedFetch(`subscriptions-dispatch${query}`, async () => {
    const day = await requestSubscriptions<Row>(`/dispatch${query}`);
    return {
      orders: optionalList(day, 'orders').map(dispatchOrderOf),
      due_next: optionalList(day, 'due_next').map(rowOf),
      next_date: textOf(day?.next_date),
    };
  });
}

/** Pauses or resumes all rows of a plan. Needs a connection: it is never queued on the phone. */
export const setPlanStatus = (ids: Id[], status: 'active' | 'paused'): Promise<unknown> =>
  requestSubscriptions('/group/update', [{ ids, status }, { isIdempotent: true }]);
