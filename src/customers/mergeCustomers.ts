import { reuseUnchanged } from '../foundation/data/reuseUnchanged';
import { mapInSlices, runInSlices } from '../foundation/turns/runInSlices';
import { lastTenDigits } from '../foundation/texts/mobile';
import type { Customer } from '../foundation/records/customerRecords';
import { primitiveText } from '../foundation/texts/text';

const MAX_CUSTOMERS = 2500;

/**
 * A customer as stored on this phone. `credit_balance` is what they owe in the back office's books, without
 * queued changes.
 */
export type KnownCustomer = Customer & {
  /** When they last bought at this phone. */
  soldAt?: number;
  /** References of sales and payments at this phone that are already part of `credit_balance`. */
  counted?: string[];
  /**
   * The back office had them in its list of all customers. If they are missing there later, they were merged or deleted.
   * Others may be missing because the list is cut off.
   */
  isListed?: boolean;
};

/** New data about a customer. `credit_balance` may be missing. */
export type CustomerUpdate = Omit<KnownCustomer, 'credit_balance'> & Partial<Customer>;

/**
 * Placeholders for a customer who gave no name: "Guest", or "Customer" and the mobile number's last digits.
 */
const PLACEHOLDER_NAME = /^(guest|customer \d{1,4})?$/i;

/** The fields that have a value. A placeholder name does not count as a value. */
const filledFields = (customer: CustomerUpdate): Partial<KnownCustomer> =>
  Object.fromEntries(
    Object.entries(customer).filter(([field, value]) =>
      field === 'name'
        ? !PLACEHOLDER_NAME.test(primitiveText(value).trim())
        : value !== undefined && value !== null && value !== '',
    ),
  );

/**
 * Merges new data into a stored customer. The newer record wins. But a record that was entered at the counter,
 * and so has no id of the back office, only fills the fields that the back office left empty.
 */
export function mergeCustomer(stored: KnownCustomer, fresh: CustomerUpdate): KnownCustomer {
  const onlyFills = fresh.id <= 0 && stored.id > 0;
  const isNewAddress = !!fresh.address && fresh.address !== stored.address;
  return onlyFills
    ? {
        ...fresh,
        credit_balance: stored.credit_balance,
        ...filledFields(stored),
        soldAt: fresh.soldAt ?? stored.soldAt,
      }
    : {
        ...stored,
        // The old map pin belongs to the old address.
        ...(isNewAddress && { lat: undefined, lng: undefined }),
        ...filledFields(fresh),
      };
}

/** Identifies a customer by the back office's id, else by mobile number; empty without either. */
export const customerKey = ({ id, mobile }: Pick<Customer, 'id' | 'mobile'>): string =>
  id > 0 ? `id ${id}` : lastTenDigits(mobile);

/**
 * Indexes customers by id and by mobile number. Members of a family may share a number: each is found by id,
 * and the number alone finds the first of them.
 */
export function indexCustomers(list: KnownCustomer[]) {
  const known = new Map<string, KnownCustomer>();
  const firstWith = new Map<string, string>();

  function find(wanted: Pick<Customer, 'id' | 'mobile'>): KnownCustomer | undefined {
    const first = known.get(firstWith.get(lastTenDigits(wanted.mobile)) ?? '');
    const isTheirs = first && (first.id <= 0 || wanted.id <= 0);
    return known.get(customerKey(wanted)) ?? (isTheirs ? first : undefined);
  }

  function put(customer: KnownCustomer, before?: KnownCustomer): void {
    const [key, number] = [customerKey(customer), lastTenDigits(customer.mobile)];
    if (before && customerKey(before) !== key) known.delete(customerKey(before));
    if (key) known.set(key, customer);
    if (!known.has(firstWith.get(number) ?? '')) firstWith.set(number, key);
  }

  for (const customer of list) put(customer);
  return { find, put, all: () => [...known.values()] };
}

/**
 * Recent buyers first, then the largest balances: these are the customers whom the counter needs most while
 * offline.
 */
const byImportance = (one: KnownCustomer, other: KnownCustomer): number =>
  (other.soldAt ?? 0) - (one.soldAt ?? 0) || Math.abs(other.credit_balance) - Math.abs(one.credit_balance);

/**
 * Merges new records into the phone's customer list without blocking the UI. Returns the same array if
 * nothing has changed. If the list gets too long, the customers who are needed least are dropped.
 */
export async function mergeCustomers(
  stored: KnownCustomer[],
  fresh: CustomerUpdate[],
): Promise<KnownCustomer[]> {
  const book = indexCustomers(stored);
  const take = (customer: CustomerUpdate): void => {
    const before = book.find(customer);
    const merged = before
      ? reuseUnchanged(before, mergeCustomer(before, customer))
      : { credit_balance: 0, ...customer };
    if (merged !== before) book.put(merged, before);
  };
  await runInSlices(mapInSlices(fresh, take));
  const all = book.all();
  const kept = all.length > MAX_CUSTOMERS ? all.sort(byImportance).slice(0, MAX_CUSTOMERS) : all;
  return kept.length === stored.length && kept.every((one, nth) => one === stored[nth]) ? stored : kept;
}
