import { digitsOf, lastTen } from '../foundation/mobile';
import { num } from '../foundation/numbers';
import { offlineBillingStorage } from '../foundation/offline/billingStorage';
import { TimedOutError } from '../foundation/requests/failures';
import { salesPost } from '../foundation/requests/transport';
import type { Customer } from '../foundation/saleRecords';
import { singleFlight } from '../foundation/singleFlight';
import { textOf } from '../foundation/text';

type Row = Record<string, unknown>;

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

/** What customers owe by the phone's own count, by their mobiles, as long as a bill of theirs waits on it. */
async function owedHere(): Promise<[mobile: string, owes: number][]> {
  const bills = await offlineBillingStorage.getOfflineBills();
  return bills.flatMap(({ customerMobile, customerOwes }) => {
    const mobile = lastTen(customerMobile);
    return mobile && customerOwes !== undefined ? [[mobile, customerOwes]] : [];
  });
}

/**
 * Reads an answer together with what it cannot know: dues that were paid with a bill which still waits
 * here would be asked for again. The bill may be sold, or sent, while the answer is on its way.
 */
async function withOwed<T>(answer: Promise<T>): Promise<[answer: T, owed: Map<string, number>]> {
  const before = owedHere();
  const read = await answer;
  return [read, new Map([...(await before), ...(await owedHere())])];
}

const corrected = (customer: Customer, owed: Map<string, number>): Customer => ({
  ...customer,
  credit_balance: owed.get(lastTen(customer.mobile)) ?? customer.credit_balance,
});

/** Customers whose name, number, address or GST number holds the query. */
export async function searchCustomers(query: string): Promise<Customer[]> {
  const q = query.trim();
  if (!q) return [];
  try {
    const [rows, owed] = await withinLimit(withOwed(salesPost<Row[] | null>('kq_search_customers', { q })));
    const found = (rows ?? []).map((row) => corrected(mapCustomer(row), owed));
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
    const [reply, owed] = await withinLimit(
      withOwed(salesPost<(Row & { customer?: Row | null }) | null>('kq_check_customer', { mobile: digits })),
    );
    const row = (reply?.customer === undefined ? reply : reply.customer) ?? {};
    const customer = corrected(mapCustomer(row), owed);
    if (!customer.id) return null;
    void offlineBillingStorage.saveCustomersCache(customer);
    return customer;
  } catch {
    return (await offlineBillingStorage.getLocalCustomer(digits)) ?? null;
  }
}

/** What the customer still owes from earlier bills; null when the back office does not say in time. */
export async function getCustomerDues(customerId: number, mobile?: string): Promise<CustomerDues | null> {
  try {
    const [reply, owed] = await withinLimit(
      withOwed(
        salesPost<Row & { bills?: Row[] | null }>('kq_get_customer_dues', {
          ...(customerId > 0 && { customer_id: customerId }),
          ...(mobile && { mobile }),
        }),
      ),
    );
    return {
      customerId: num(reply.customer_id),
      totalDue: Math.max(0, owed.get(lastTen(mobile)) ?? num(reply.total_due)),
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
    const [rows, owed] = await withOwed(salesPost<Row[] | null>('kq_get_all_customers'));
    if (!Array.isArray(rows) || !rows.length) return 0;
    await offlineBillingStorage.saveCustomersCache(rows.map((row) => corrected(mapCustomer(row), owed)));
    return rows.length;
  } catch {
    return 0;
  }
});
