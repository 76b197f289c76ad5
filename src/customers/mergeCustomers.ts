import { keepSame } from '../foundation/data/keepSame';
import { each, inParts } from '../foundation/turns/inParts';
import { lastTen } from '../foundation/texts/mobile';
import type { Customer } from '../foundation/records/customerRecords';
import { writtenOf } from '../foundation/texts/text';

const MOST_CUSTOMERS = 2500;

/** A customer as this phone keeps them: what they owe is the back office's last word. */
export type KnownCustomer = Customer & {
  /** When they last bought at this phone. */
  soldAt?: number;
  /** The latest sales and payments of this phone that the word has in it, by their references. */
  counted?: string[];
};

/** A customer's record as it comes in; it may say nothing of what they owe. */
export type CustomerNews = Omit<KnownCustomer, 'credit_balance'> & Partial<Customer>;

/** What the counter writes when nobody gave a name: "Guest", or "Customer" and the mobile's last digits. */
const NO_NAME = /^(guest|customer \d{1,4})?$/i;

/** The fields that say something. */
const saidBy = (customer: CustomerNews): Partial<KnownCustomer> =>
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
export function mergeCustomer(stored: KnownCustomer, fresh: CustomerNews): KnownCustomer {
  const onlyFills = fresh.id <= 0 && stored.id > 0;
  return onlyFills
    ? {
        ...fresh,
        credit_balance: stored.credit_balance,
        ...saidBy(stored),
        soldAt: fresh.soldAt ?? stored.soldAt,
      }
    : { ...stored, ...saidBy(fresh) };
}

/** What the phone knows somebody by: the back office's id, else their number; empty for one who cannot be told from others. */
export const customerKey = ({ id, mobile }: Pick<Customer, 'id' | 'mobile'>): string =>
  id > 0 ? `id ${id}` : lastTen(mobile);

/** Customers to be found among many. Of several with one number, a family, each is found by id; the number alone finds the first. */
export function customerBook(list: KnownCustomer[]) {
  const known = new Map<string, KnownCustomer>();
  const firstWith = new Map<string, string>();

  function find(wanted: Pick<Customer, 'id' | 'mobile'>): KnownCustomer | undefined {
    const first = known.get(firstWith.get(lastTen(wanted.mobile)) ?? '');
    const isTheirs = first && (first.id <= 0 || wanted.id <= 0);
    return known.get(customerKey(wanted)) ?? (isTheirs ? first : undefined);
  }

  function put(customer: KnownCustomer, before?: KnownCustomer): void {
    const [key, number] = [customerKey(customer), lastTen(customer.mobile)];
    if (before && customerKey(before) !== key) known.delete(customerKey(before));
    if (key) known.set(key, customer);
    if (!known.has(firstWith.get(number) ?? '')) firstWith.set(number, key);
  }

  for (const customer of list) put(customer);
  return { find, put, all: () => [...known.values()] };
}

/** Without a line the counter needs whoever bought lately, and then whoever has most open. */
const byNeed = (one: KnownCustomer, other: KnownCustomer): number =>
  (other.soldAt ?? 0) - (one.soldAt ?? 0) || Math.abs(other.credit_balance) - Math.abs(one.credit_balance);

/**
 * The phone's list with new records in it, made while the screen goes on answering; the very same list where they say
 * nothing new. When it is full, those go whom nobody will ask for.
 */
export async function mergeCustomers(
  stored: KnownCustomer[],
  fresh: CustomerNews[],
): Promise<KnownCustomer[]> {
  const book = customerBook(stored);
  const take = (customer: CustomerNews): void => {
    const before = book.find(customer);
    const merged = before
      ? keepSame(before, mergeCustomer(before, customer))
      : { credit_balance: 0, ...customer };
    if (merged !== before) book.put(merged, before);
  };
  await inParts(each(fresh, take));
  const all = book.all();
  const kept = all.length > MOST_CUSTOMERS ? all.sort(byNeed).slice(0, MOST_CUSTOMERS) : all;
  return kept.length === stored.length && kept.every((one, nth) => one === stored[nth]) ? stored : kept;
}
