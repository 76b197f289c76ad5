import { digitsOf, lastTen } from '../foundation/texts/mobile';
import { num, roundPaise } from '../foundation/texts/numbers';
import { offlineBillingStorage } from '../foundation/offline/billingStorage';
import { outbox } from '../foundation/offline/outbox';
import { TimedOutError } from '../foundation/requests/failures';
import { salesPost } from '../foundation/requests/transport';
import type { Row } from '../foundation/records/rows';
import type { Customer, OfflineBill } from '../foundation/records/saleRecords';
import { singleFlight } from '../foundation/turns/singleFlight';
import { textOf } from '../foundation/texts/text';

export type CustomerDues = {
  customerId: number;
  totalDue: number;
  bills: { id: number; bill_no: string; total_amount: number; balance: number; created_at: string }[];
};

/** How long a sale waits for the back office before the phone answers. */
const LOOKUP_LIMIT_MS = 2500;

async function withinLimit<T>(answer: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new TimedOutError('Network timeout')), LOOKUP_LIMIT_MS);
  });
  try {
    return await Promise.race([answer, limit]);
  } finally {
    clearTimeout(timer);
  }
}

export function mapCustomer(row: Row): Customer {
  const segment = textOf(row.segment);
  return {
    id: num(row.id),
    name: textOf(row.name, 'Guest'),
    mobile: textOf(row.mobile),
    credit_balance: num(row.credit_balance),
    is_vip: num(row.is_vip) === 1 || segment.toUpperCase() === 'VIP',
    segment: segment || undefined,
    address: textOf(row.address) || undefined,
    city: textOf(row.city) || undefined,
    state: textOf(row.state) || undefined,
    pincode: textOf(row.pincode) || undefined,
    gstin: textOf(row.gstin) || undefined,
    lat: num(row.lat) || undefined,
    lng: num(row.lng) || undefined,
  };
}

/** When this phone last changed what a customer owes, by mobile: an earlier question's answer lacks it. */
const changedAt = new Map<string, number>();

/** Keeps a customer as they are after a sale: earlier dues that were paid with it are not asked for again. */
export function keepCustomer(customer: Customer): Promise<void> {
  changedAt.set(lastTen(customer.mobile), performance.now());
  return offlineBillingStorage.saveCustomersCache(customer);
}

/** The record of a queued payment: whose dues it pays, by the ten digits behind it. */
const DUES = 'dues of ';
export const duesRecord = (mobile: string): string | undefined =>
  lastTen(mobile) ? DUES + lastTen(mobile) : undefined;

/** Those whose payments wait on the phone. */
const payingCustomers = async (): Promise<string[]> =>
  (await outbox.list()).flatMap(({ status, record }) =>
    status === 'pending' && record?.startsWith(DUES) ? record.slice(DUES.length) : [],
  );

/** A customer has paid without buying: a sale without a connection does not ask for it again. */
export async function notePayment(mobile: string, amount: number): Promise<void> {
  const customer = await offlineBillingStorage.getLocalCustomer(mobile);
  if (!customer) return;
  await keepCustomer({ ...customer, credit_balance: roundPaise(customer.credit_balance - amount) });
}

/** What a bill that was certainly not booked adds to its customer's dues. */
const duesOf = ({ payCredit, prevDuePaid = 0 }: OfflineBill): number => payCredit - prevDuePaid;

type Owes = (mobile: string | undefined, said: number) => number;

/**
 * Reads an answer together with what it cannot know of what customers owe: the bills and payments that wait
 * here, or came in or were sent while it was on its way. Then the phone's own count stands. Refused bills, which may
 * lie here for long, are added to what the back office says.
 */
async function withOwed<T>(answer: Promise<T>): Promise<[answer: T, owes: Owes]> {
  const askedAt = performance.now();
  const before = offlineBillingStorage.getOfflineBills();
  const payingBefore = payingCustomers();
  const read = await answer;
  const waiting = [...(await before), ...(await offlineBillingStorage.getOfflineBills())];
  const refused = new Map<string, number>();
  const counted = new Set([
    ...[...changedAt].flatMap(([mobile, at]) => (at > askedAt ? [mobile] : [])),
    ...(await payingBefore),
    ...(await payingCustomers()),
  ]);
  for (const bill of new Map(waiting.map((one) => [one.tempId, one])).values()) {
    const mobile = lastTen(bill.customerMobile);
    if (bill.status === 'refused') refused.set(mobile, (refused.get(mobile) ?? 0) + duesOf(bill));
    else counted.add(mobile);
  }
  const own = new Map(
    await Promise.all(
      [...counted].map(async (mobile) => {
        const customer = await offlineBillingStorage.getLocalCustomer(mobile);
        return [mobile, customer?.credit_balance] as const;
      }),
    ),
  );
  return [
    read,
    (number, said) => {
      const mobile = lastTen(number);
      return mobile ? (own.get(mobile) ?? said + (refused.get(mobile) ?? 0)) : said;
    },
  ];
}

const corrected = (customer: Customer, owes: Owes): Customer => ({
  ...customer,
  credit_balance: owes(customer.mobile, customer.credit_balance),
});

/** Customers whose name, number, address or GST number holds the query. */
export async function searchCustomers(query: string): Promise<Customer[]> {
  const q = query.trim();
  if (!q) return [];
  try {
    const [rows, owes] = await withinLimit(withOwed(salesPost<Row[] | null>('kq_search_customers', { q })));
    const found = (rows ?? []).map((row) => corrected(mapCustomer(row), owes));
    if (found.length) void offlineBillingStorage.saveCustomersCache(found);
    return found;
  } catch {
    return offlineBillingStorage.searchLocalCustomers(q);
  }
}

/** The customer with this mobile; null when there is none, or fewer than ten digits are typed. */
export async function checkCustomer(mobile: string): Promise<Customer | null> {
  const digits = digitsOf(mobile);
  if (digits.length < 10) return null;
  try {
    const [reply, owes] = await withinLimit(
      withOwed(salesPost<(Row & { customer?: Row | null }) | null>('kq_check_customer', { mobile: digits })),
    );
    const row = (reply?.customer === undefined ? reply : reply.customer) ?? {};
    const customer = corrected(mapCustomer(row), owes);
    // The bill that makes somebody known to the back office may still wait here.
    if (!customer.id) return owes(digits, 0) ? await offlineBillingStorage.getLocalCustomer(digits) : null;
    void offlineBillingStorage.saveCustomersCache(customer);
    return customer;
  } catch {
    return (await offlineBillingStorage.getLocalCustomer(digits)) ?? null;
  }
}

/** What the customer still owes from earlier bills; null when the back office does not say in time. */
export async function getCustomerDues(customerId: number, mobile?: string): Promise<CustomerDues | null> {
  try {
    const [reply, owes] = await withinLimit(
      withOwed(
        salesPost<Row & { bills?: Row[] | null }>('kq_get_customer_dues', {
          ...(customerId > 0 && { customer_id: customerId }),
          ...(mobile && { mobile }),
        }),
      ),
    );
    return {
      customerId: num(reply.customer_id),
      totalDue: Math.max(0, owes(mobile, num(reply.total_due))),
      bills: (reply.bills ?? []).map((bill) => ({
        id: num(bill.id),
        bill_no: textOf(bill.bill_no),
        total_amount: num(bill.total_amount),
        balance: num(bill.balance),
        created_at: textOf(bill.created_at),
      })),
    };
  } catch {
    return null;
  }
}

/** Brings all customers onto the phone, so that the counter knows them offline. Answers how many came. */
export const syncCustomersCache = singleFlight(async (): Promise<number> => {
  try {
    const [rows, owes] = await withOwed(salesPost<Row[] | null>('kq_get_all_customers'));
    if (!Array.isArray(rows) || !rows.length) return 0;
    await offlineBillingStorage.saveCustomersCache(rows.map((row) => corrected(mapCustomer(row), owes)));
    return rows.length;
  } catch {
    return 0;
  }
});
