import * as examples from '../../../tests/examples';
import { keyValue } from '../../platform/keyValue';
import type { Customer, PosCatalog } from '../records/saleRecords';
import { offlineBillingStorage as storage } from './billingStorage';
import { findCustomers } from './findCustomers';
import { mergeCustomer } from './mergeCustomers';

const CUSTOMERS = '@kvr_customers_cache';

const asha: Customer = {
  ...examples.asha,
  mobile: '98200 11111',
  address: '12 MG Road, Pune',
  gstin: '27ABCDE1234F1Z5',
};

beforeEach(async () => {
  for (const key of [CUSTOMERS, '@kvr_offline_bills_queue', '@kvr_offline_prints_queue'])
    await keyValue.remove(key);
});
afterEach(() => jest.restoreAllMocks());

const typed = { id: -5, credit_balance: 0, mobile: '9820011111', address: '', gstin: undefined };

test.each<[string, Customer, Customer, Partial<Customer>]>([
  ['a nameless sale changes nothing', asha, { ...typed, name: 'Customer 1111' }, asha],
  ['nor does a typed name', asha, { ...typed, name: 'Aasha' }, asha],
  [
    'a sale fills what is missing',
    { ...asha, address: undefined, name: 'Guest' },
    { ...typed, name: 'Asha', address: 'Pune' },
    { id: 31, name: 'Asha', address: 'Pune', credit_balance: 1250 },
  ],
  [
    'the back office knows better',
    { ...typed, name: 'Aasha', address: 'Pune' },
    { ...asha, credit_balance: 0, address: undefined },
    { id: 31, name: 'Asha Rao', credit_balance: 0, address: 'Pune' },
  ],
  [
    'of two typed records the newer counts',
    { ...typed, name: 'Aasha' },
    { ...typed, name: 'Asha' },
    { name: 'Asha' },
  ],
])('%s', (_, stored, fresh, expected) => {
  expect(mergeCustomer(stored, fresh)).toMatchObject(expected);
});

test('one customer has one record, whatever stands before the ten digits', async () => {
  const ravi = { id: 32, name: 'Ravi', mobile: '', credit_balance: 0 };
  await storage.saveCustomersCache([asha, ravi, { ...ravi, id: 0, name: 'Nobody' }]);
  await storage.saveCustomersCache({ ...asha, mobile: '+91 98200-11111', credit_balance: 400 });
  expect(JSON.parse((await keyValue.get(CUSTOMERS)) ?? '')).toMatchObject([{ credit_balance: 400 }, ravi]);
  expect(await storage.getLocalCustomer('09820011111')).toMatchObject({ name: 'Asha Rao' });
  expect(await storage.getLocalCustomer('20011111')).toBeNull();
});

test('the oldest of 2,500 customers makes room for a new one, and none for a known one', async () => {
  const many = Array.from({ length: 2500 }, (_, id) => ({
    ...asha,
    id: id + 1,
    mobile: String(9_000_000_000 + id),
  }));
  await storage.saveCustomersCache(many);
  await storage.saveCustomersCache(many[7] ?? asha);
  expect(await storage.getLocalCustomer('9000000000')).not.toBeNull();
  await storage.saveCustomersCache(asha);
  expect(await storage.getCustomersCount()).toBe(2500);
  expect(await storage.getLocalCustomer('9000000000')).toBeNull();
});

test.each([
  ['asha', 1],
  ['  MG road', 1],
  ['abcde', 1],
  ['11 1', 1],
  ['98', 2],
  ['987', 1],
  ['rao pune', 0],
  [' ', 0],
])('a search for "%s" finds %i', (text, count) => {
  expect(
    findCustomers([asha, { id: 1, name: 'R', mobile: '9876500000', credit_balance: 0 }], text),
  ).toHaveLength(count);
});

test('a bill that the phone cannot store is no saved bill, and those already queued survive', async () => {
  const queued = await storage.enqueueOfflineBill({ ...examples.soldBill, clientRef: 'kvr-1' });
  expect(queued).toEqual({
    bill_id: expect.any(Number),
    bill_no: expect.stringMatching(/^OFF-\d{4}$/),
    is_offline: true,
  });
  expect(await storage.enqueueOfflineBill({ ...examples.soldBill, clientRef: 'kvr-1' })).toEqual(queued);
  for (const operation of ['get', 'set'] as const) {
    jest.spyOn(keyValue, operation).mockRejectedValueOnce(new Error('disk'));
    await expect(storage.enqueueOfflineBill({ ...examples.soldBill, clientRef: 'kvr-2' })).rejects.toThrow(
      'disk',
    );
  }
  expect(await storage.getOfflineBills()).toMatchObject([{ clientRef: 'kvr-1', tempId: queued.bill_id }]);
});

test('an empty catalogue does not replace the copy', async () => {
  const catalogue = { products: [{ id: 1 }] } as PosCatalog;
  await storage.saveCatalogCache(catalogue);
  await storage.saveCatalogCache({ ...catalogue, products: [] });
  expect(await storage.getCatalogCache()).toEqual(catalogue);
});
