import * as examples from '../../tests/examples';
import type { Customer } from '../foundation/records/customerRecords';
import { keyValue } from '../platform/keyValue';
import { findCustomers } from './findCustomers';
import { knownCustomers } from './knownCustomers';
import { mergeCustomer } from './mergeCustomers';

const CUSTOMERS = '@kvr_known_customers';

const asha: Customer = {
  ...examples.asha,
  mobile: '98200 11111',
  address: '12 MG Road, Pune',
  gstin: '27ABCDE1234F1Z0',
};

beforeEach(() => keyValue.remove(CUSTOMERS));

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
    'a new address does not keep the old map pin',
    { ...asha, lat: 18.5, lng: 73.8 },
    { ...asha, address: '4 Karve Road, Pune' },
    { address: '4 Karve Road, Pune', lat: undefined, lng: undefined },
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

test('a customer has one record, with or without a country code in the number', async () => {
  const ravi = { id: 32, name: 'Ravi', mobile: '', credit_balance: 0 };
  await knownCustomers.merge([asha, ravi, { ...ravi, id: 0, name: 'Nobody' }]);
  await knownCustomers.merge([{ ...asha, mobile: '+91 98200-11111', credit_balance: 400 }]);
  expect(JSON.parse((await keyValue.get(CUSTOMERS)) ?? '')).toMatchObject([{ credit_balance: 400 }, ravi]);
  expect(await knownCustomers.withMobile('09820011111')).toMatchObject({ name: 'Asha Rao' });
  expect(await knownCustomers.withMobile('20011111')).toBeNull();
});

test('a full list keeps recent buyers and those who owe most', async () => {
  const many = Array.from({ length: 2600 }, (_, id) => ({
    ...asha,
    id: id + 1,
    mobile: String(9_000_000_000 + id),
    credit_balance: id === 0 ? 128450 : id % 7,
  }));
  const settled = { ...asha, id: 9000, mobile: '9111111111', credit_balance: 0 };
  await knownCustomers.merge([{ ...settled, soldAt: 1 }]);
  await knownCustomers.merge(many);
  await knownCustomers.merge(many);
  expect(await knownCustomers.list()).toHaveLength(2500);
  expect(await knownCustomers.withMobile('9000000000')).toMatchObject({ credit_balance: 128450 });
  expect(await knownCustomers.withMobile(settled.mobile)).not.toBeNull();
});

test.each([
  ['asha', 1],
  ['  MG road', 1],
  ['abcde', 1],
  ['11 1', 1],
  ['98', 2],
  ['987', 1],
  ['rao pune', 1],
  ['rao satara', 0],
  [' ', 0],
])('a search for "%s" finds %i', (text, count) => {
  expect(
    findCustomers([asha, { id: 1, name: 'R', mobile: '9876500000', credit_balance: 0 }], text),
  ).toHaveLength(count);
});
