import type { Customer } from '../foundation/records/customerRecords';
import { createListStore, createMemoizedJsonParse } from '../foundation/storage/createListStore';
import { lastTenDigits } from '../foundation/texts/mobile';
import { customerWithMobile, findCustomers } from './findCustomers';
import { type CustomerUpdate, type KnownCustomer, mergeCustomers } from './mergeCustomers';

const isSound = (customer: Partial<KnownCustomer> | null): customer is KnownCustomer =>
  typeof customer?.id === 'number';

const store = createListStore<KnownCustomer>('@kvr_known_customers', isSound, {
  content: 'its list of customers',
  parse: createMemoizedJsonParse(),
});

/** The customers stored on this phone, for use without a connection. `dues.ts` tells what they owe. */
export const knownCustomers = {
  list: (): Promise<KnownCustomer[]> => store.read().catch(() => []),

  /** If the list cannot be stored, the app goes on without it. */
  async change(
    alter: (stored: KnownCustomer[]) => KnownCustomer[] | Promise<KnownCustomer[]>,
  ): Promise<void> {
    await store
      .change(alter)
      .catch((error) => console.warn('[customers] The list could not be stored:', error));
  },

  merge: (fresh: CustomerUpdate[]): Promise<void> =>
    knownCustomers.change((stored) => (fresh.length ? mergeCustomers(stored, fresh) : stored)),

  async withMobile(mobile: string): Promise<KnownCustomer | null> {
    const wanted = lastTenDigits(mobile);
    return wanted ? customerWithMobile(await knownCustomers.list(), wanted) : null;
  },

  search: async (text: string): Promise<Customer[]> =>
    text.trim() ? findCustomers(await knownCustomers.list(), text) : [],
};
