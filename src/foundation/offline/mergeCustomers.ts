import { lastTen } from '../texts/mobile';
import type { Customer } from '../records/saleRecords';
import { writtenOf } from '../texts/text';

const MOST_CUSTOMERS = 2500;

/** A customer's record as it comes in; it may say nothing of what they owe. */
export type CustomerNews = Omit<Customer, 'credit_balance'> & Partial<Customer>;

/** What the counter writes when nobody gave a name: "Guest", or "Customer" and the mobile's last digits. */
const NO_NAME = /^(guest|customer \d{1,4})?$/i;

/** The fields that say something. */
const saidBy = (customer: CustomerNews): Partial<Customer> =>
  Object.fromEntries(
    Object.entries(customer).filter(([field, value]) =>
      field === 'name'
        ? !NO_NAME.test(writtenOf(value).trim())
        : value !== undefined && value !== null && value !== '',
    ),
  );

/**
 * The one rule by which a customer's record takes new data. The newer record wins, except that one
 * typed at the counter (without an id of the back office) only fills what the back office left open.
 */
export function mergeCustomer(stored: Customer, fresh: CustomerNews): Customer {
  const onlyFills = fresh.id <= 0 && stored.id > 0;
  return onlyFills
    ? { ...fresh, credit_balance: stored.credit_balance, ...saidBy(stored) }
    : { ...stored, ...saidBy(fresh) };
}

/** What two records of one customer share; empty for one that cannot be told from others. */
const customerKey = ({ mobile, id }: CustomerNews): string => lastTen(mobile) || (id > 0 ? `id_${id}` : '');

/** The phone's list with new records in it. Those that came first make room when it is full. */
export function mergeCustomers(stored: Customer[], fresh: CustomerNews[]): Customer[] {
  const byKey = new Map<string, Customer>();
  for (const customer of stored) byKey.set(customerKey(customer), customer);
  for (const customer of fresh) {
    const key = customerKey(customer);
    const known = byKey.get(key);
    byKey.set(key, known ? mergeCustomer(known, customer) : { credit_balance: 0, ...customer });
  }
  byKey.delete('');
  return [...byKey.values()].slice(-MOST_CUSTOMERS);
}
