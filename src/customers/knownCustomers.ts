import type { Customer } from '../foundation/records/saleRecords';
import { keptValue } from '../foundation/storage/keptValue';
import { orderedStore, parseOnce } from '../foundation/storage/orderedStore';
import { lastTen } from '../foundation/texts/mobile';
import { roundPaise } from '../foundation/texts/numbers';
import { keyValue } from '../platform/keyValue';
import { customerWithMobile, findCustomers } from './findCustomers';
import { type CustomerNews, type KnownCustomer, mergeCustomers } from './mergeCustomers';
import { waitingDues } from './waitingDues';

const isSound = (customer: Partial<KnownCustomer> | null): customer is KnownCustomer =>
  typeof customer?.id === 'number';

const store = orderedStore<KnownCustomer>('@kvr_known_customers', isSound, {
  content: 'its list of customers',
  parse: parseOnce(),
});

/** Where an earlier version kept them, with all that waited on the phone counted into what they owe. */
const EARLIER_KEY = '@kvr_customers_cache';

/** Takes that out again: what waits is added whenever somebody asks, and would count twice. */
async function takeOver(): Promise<void> {
  const earlier = await keptValue<(KnownCustomer | null)[]>(EARLIER_KEY);
  if (!earlier) return;
  const waiting = await waitingDues();
  const withoutWaiting = (customer: KnownCustomer): KnownCustomer => {
    const own = waiting.get(lastTen(customer.mobile)) ?? [];
    const credit_balance = own.reduce((sum, { rupees }) => roundPaise(sum - rupees), customer.credit_balance);
    return { ...customer, credit_balance };
  };
  await store.change((now) => (now.length ? now : earlier.filter(isSound).map(withoutWaiting)));
  await keyValue.remove(EARLIER_KEY);
}

let taken: Promise<void> | undefined;
const ready = (): Promise<void> =>
  (taken ??= takeOver().catch((error) =>
    console.warn('[customers] The earlier list could not be read:', error),
  ));

/** The customers whom the counter knows without a connection. Their dues are asked of `dues.ts`. */
export const knownCustomers = {
  async list(): Promise<KnownCustomer[]> {
    await ready();
    return store.read().catch(() => []);
  },

  /** The phone goes on without what it could not store. */
  async change(alter: (stored: KnownCustomer[]) => KnownCustomer[]): Promise<void> {
    await ready();
    await store
      .change(alter)
      .catch((error) => console.warn('[customers] The list could not be kept:', error));
  },

  learn: (fresh: CustomerNews[]): Promise<void> =>
    knownCustomers.change((stored) => (fresh.length ? mergeCustomers(stored, fresh) : stored)),

  async withMobile(mobile: string): Promise<KnownCustomer | null> {
    const wanted = lastTen(mobile);
    return wanted ? customerWithMobile(await knownCustomers.list(), wanted) : null;
  },

  search: async (text: string): Promise<Customer[]> =>
    text.trim() ? findCustomers(await knownCustomers.list(), text) : [],
};
