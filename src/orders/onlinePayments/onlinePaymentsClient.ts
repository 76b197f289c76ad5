import { num } from '../../foundation/texts/numbers';
import { cachedFetch, type CachedResult, patchCached } from '../../foundation/offline/cache';
import { UnreadableError } from '../../foundation/requests/failures';
import { isFlagSet, optionalList, parseId, type Row } from '../../foundation/records/rows';
import type { Id } from '../../foundation/records/ids';
import { pickTexts, textOf } from '../../foundation/texts/text';
import { requestRestrictedPath } from '../requestRestrictedPath';
import type { WriteOptions } from '../../foundation/requests/write';

/** Amounts are in rupees. Times are texts, as the back office sends them. Missing texts are empty. */
export type RefundRequest = ReturnType<typeof refundOf> & {
  /** No response arrived for the last step, so the money may have been refunded. The next load clears this. */
  isUncertain?: boolean;
};

export type OnlinePayment = ReturnType<typeof paymentOf>;

export type RecentEdit = ReturnType<typeof editOf>;

export type OnlinePaymentsReport = {
  kpis: { received: number; refund_pending_amount: number; refund_requests: number; refunded: number };
  refunds: RefundRequest[];
  payments: OnlinePayment[];
  edits: RecentEdit[];
  /** Whether the signed-in person may settle refunds. */
  can_refund: boolean;
};

export type RefundOutcome = {
  status: string;
  customer_notified: boolean;
  /** Why the customer was not told. */
  notify_note: string;
};

/** The periods that the page offers, in days. */
export const DAY_RANGES = [7, 30, 90] as const;
export type DayRange = (typeof DAY_RANGES)[number];

/** Whether to show the back office's own reason. A missing permission has a standard message instead. */
const isWorthTelling = (reason: string): boolean => !/permission/i.test(reason);

const requestPayments = (path: string, change?: [what: object, how: WriteOptions]) =>
  requestRestrictedPath<Row>('Online Payments', `/online-payments${path}`, change, isWorthTelling);

const refundOf = (row: Row) => ({
  id: parseId(row.id),
  amount: num(row.amount),
  ...pickTexts(
    row,
    'order_id',
    'customer_name',
    'customer_mobile',
    'reason',
    'requested_at',
    'requested_by',
    'note',
    'resolved_by',
    'error',
  ),
  /** "requested", "processing", "refunded", "failed" or "rejected". */
  status: textOf(row.status),
  /** The reference of the bank or the gateway, once the money has been sent. */
  refund_ref: textOf(row.refund_ref),
  /** The gateway's id of the payment. Without it, the refund cannot go through the gateway. */
  payment_id: textOf(row.payment_id),
  /** "cashfree" if the gateway sends the refund. */
  method: textOf(row.method),
});

const paymentOf = (row: Row) => ({
  ...pickTexts(row, 'order_id', 'customer_name', 'payment_mode', 'payment_id', 'created_at', 'order_status'),
  /** "captured", "failed", or anything else for not paid. */
  state: textOf(row.state),
  /** "Partial" for an advance. */
  payment_status: textOf(row.payment_status),

  paid_online: isFlagSet(row.paid_online),
  net: num(row.net),
  refunded: num(row.refunded),
  refund_pending: num(row.refund_pending),
});

const optionalAmount = (value: unknown): number | undefined =>
  value === undefined || value === null || value === '' ? undefined : num(value);

const editOf = (row: Row) => ({
  id: parseId(row.id),
  ...pickTexts(
    row,
    'order_id',
    'customer_name',
    'kind',
    'refund_id',
    'note',
    'created_at',
    'source',
    'actor',
  ),
  /** Whether the customer was told that something is out of stock. */
  notified: isFlagSet(row.notified),
  old_total: optionalAmount(row.old_total),
  new_total: optionalAmount(row.new_total),
});

const cacheKeyOf = (days: number): string => `online-payments-${days}`;

export const fetchOnlinePayments = (days = 30): Promise<CachedResult<OnlinePaymentsReport>> =>
  cachedFetch(cacheKeyOf(days), async () => {
    const report = await requestPayments(`?days=${days}`);
    // Otherwise a broken response would look like a month without refunds.
    if (!report) throw new UnreadableError('The back office sent no payments.');
    const kpis = (report.kpis ?? {}) as Row;
    return {
      kpis: {
        received: num(kpis.received),
        refund_pending_amount: num(kpis.refund_pending_amount),
        refund_requests: num(kpis.refund_requests),
        refunded: num(kpis.refunded),
      },
      refunds: optionalList(report, 'refunds').map(refundOf),
      payments: optionalList(report, 'payments').map(paymentOf),
      edits: optionalList(report, 'edits').map(editOf),
      can_refund: isFlagSet(report.can_refund),
    };
  });

export const withRefundChange =
  (id: Id, change: Partial<RefundRequest>) =>
  (report: OnlinePaymentsReport): OnlinePaymentsReport => ({
    ...report,
    refunds: report.refunds.map((refund) => (refund.id === id ? { ...refund, ...change } : refund)),
  });

/** Updates a refund in the phone's cached lists, because an old copy would offer to send the refund again. */
export async function updateCachedRefund(id: Id, change: Partial<RefundRequest>): Promise<void> {
  await Promise.all(DAY_RANGES.map((days) => patchCached(cacheKeyOf(days), withRefundChange(id, change))));
}

async function runRefundStep(id: Id, step: string, what: object, how: WriteOptions): Promise<RefundOutcome> {
  const outcome = await requestPayments(`/refunds/${id}/${step}`, [what, how]);
  return {
    status: textOf(outcome?.status),
    customer_notified: isFlagSet(outcome?.customer_notified),
    notify_note: textOf(outcome?.notify_note),
  };
}

/** Sends the refund through the gateway. A refund is sent only once, so its id serves as the idempotency key. */
export const refundViaCashfree = (id: Id): Promise<RefundOutcome> =>
  runRefundStep(id, 'cashfree', {}, { idempotencyKey: `refund-${id}-cashfree` });

/** Has the back office ask the gateway for the status of a refund. */
export const syncRefund = (id: Id): Promise<RefundOutcome> =>
  runRefundStep(id, 'sync', {}, { isIdempotent: true });

/** Marks a refund as sent by hand, with `text` as its reference, or as rejected, with `text` as the reason. */
export const markRefund = (id: Id, status: 'refunded' | 'rejected', text: string): Promise<RefundOutcome> =>
  runRefundStep(
    id,
    'mark',
    { status, ...(status === 'refunded' ? { ref: text } : { note: text }) },
    { idempotencyKey: `refund-${id}-${status}-${text}` },
  );
