import { digitsOf, lastTen } from '../foundation/texts/mobile';
import { num } from '../foundation/texts/numbers';
import { withTimeLimit } from '../foundation/requests/timeLimit';
import { salesPost } from '../foundation/requests/transport';
import { recordsIn, type Row } from '../foundation/records/rows';
import type { Customer } from '../foundation/records/customerRecords';
import { singleFlight } from '../foundation/turns/singleFlight';
import { textOf } from '../foundation/texts/text';
import { askedFor } from '../foundation/texts/soughtNumbers';
import { hearDues, owedNow, recallDues } from './dues';
import { knownCustomers } from './knownCustomers';

export type CustomerDues = {
  customerId: number;
  totalDue: number;
  bills: { id: number; bill_no: string; total_amount: number; balance: number; created_at: string }[];
};

/** How long a sale waits for the back office before the phone answers. */
const LOOKUP_LIMIT_MS = 2500;

const withinLimit = <T>(answer: Promise<T>): Promise<T> =>
  withTimeLimit(LOOKUP_LIMIT_MS, answer, { words: 'Network timeout' });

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

/** The record of payments that wait, which keep their order: whose dues they pay. */
export const duesRecord = (mobile: string): string | null =>
  lastTen(mobile) ? `dues of ${lastTen(mobile)}` : null;

/** Asks the back office about customers, as long as a sale can wait, and answers them with what they owe. */
async function ask(question: Promise<Customer[]>): Promise<Customer[]> {
  const askedAt = performance.now();
  return withinLimit(question.then((customers) => hearDues(customers, askedAt)));
}

/** Customers whose name, number, address or GST number holds the query. */
export async function searchCustomers(query: string): Promise<Customer[]> {
  const q = askedFor(query);
  if (!q) return [];
  const known = await knownCustomers.search(q);
  try {
    const found = await ask(
      salesPost<Row[] | null>('kq_search_customers', { q }).then((rows) => (rows ?? []).map(mapCustomer)),
    );
    // The phone knows "रमेश" by "ramesh", too.
    const isNew = ({ id, name, mobile }: Customer): boolean =>
      id > 0 && !found.some((one) => one.id === id || (one.name === name && one.mobile === mobile));
    return [...found, ...(await recallDues(known.filter(isNew)))];
  } catch {
    return recallDues(known);
  }
}

/** The back office's record of whoever has this number. */
async function recordWith(mobile: string): Promise<Customer | null> {
  const reply = await salesPost<(Row & { customer?: Row | null }) | null>('kq_check_customer', { mobile });
  const row = reply?.customer === undefined ? reply : reply.customer;
  return row && num(row.id) ? mapCustomer(row) : null;
}

/** The customer with this mobile; null when there is none, or fewer than ten digits are typed. */
export async function checkCustomer(mobile: string): Promise<Customer | null> {
  const digits = digitsOf(mobile);
  if (digits.length < 10) return null;
  const onPhone = async (): Promise<Customer | null> => {
    const known = await knownCustomers.withMobile(digits);
    return known && ((await recallDues([known]))[0] ?? null);
  };
  try {
    const [found] = await ask(recordWith(digits).then((record) => (record ? [record] : [])));
    if (found) return found;
    // The bill that makes somebody known to the back office may still wait here.
    const known = await onPhone();
    return known?.credit_balance ? known : null;
  } catch {
    return onPhone();
  }
}

/** What is open on a customer's bills; null when the back office does not say in time. */
export async function getCustomerDues(customerId: number, mobile = ''): Promise<CustomerDues | null> {
  try {
    const reply = await withinLimit(
      salesPost<Row>('kq_get_customer_dues', {
        ...(customerId > 0 && { customer_id: customerId }),
        ...(mobile && { mobile }),
      }),
    );
    return {
      customerId: num(reply.customer_id),
      totalDue: num(reply.total_due),
      bills: recordsIn(reply.bills).map((bill) => ({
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

/**
 * Asks what a customer owes by now, for whoever shows it. That is what is open on their bills and, where none is, the
 * balance of their record: an advance, or dues from before the bills. Until both have answered, what was known stands.
 */
export async function askDues(customer: Customer): Promise<void> {
  const askedAt = performance.now();
  const [dues, record] = await Promise.all([
    getCustomerDues(customer.id, customer.mobile),
    withinLimit(recordWith(lastTen(customer.mobile))).catch(() => null),
  ]);
  // Somebody else of the family may have the same number.
  const theirs = record?.id === customer.id ? record : null;
  const credit_balance = dues?.totalDue || theirs?.credit_balance;
  if (dues && credit_balance !== undefined)
    await hearDues([{ ...customer, ...theirs, credit_balance }], askedAt);
}

/** What a customer owes, asked anew for whoever is about to take their money. */
export async function duesNow(customer: Customer): Promise<number> {
  await askDues(customer);
  return owedNow(customer);
}

/** Brings all customers onto the phone, so that the counter knows them offline. Answers how many came. */
export const syncCustomersCache = singleFlight(async (): Promise<number> => {
  const askedAt = performance.now();
  try {
    const rows = await salesPost<Row[] | null>('kq_get_all_customers');
    if (!Array.isArray(rows) || !rows.length) return 0;
    await hearDues(rows.map(mapCustomer), askedAt);
    // In its turn, behind what is being stored.
    await knownCustomers.list();
    return rows.length;
  } catch {
    return 0;
  }
});
