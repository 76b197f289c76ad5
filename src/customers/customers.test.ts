import { asha, soldBill } from '../../tests/examples';
import { restart } from '../../tests/restart';
import { offlineBillingStorage } from '../foundation/offline/billingStorage';
import { keepToken } from '../foundation/session/token';
import { keyValue } from '../platform/keyValue';
import { bookDues, noteSale } from './dues';
import type * as Customers from './customers';
import { knownCustomers } from './knownCustomers';
import {
  checkCustomer,
  getCustomerDues,
  mapCustomer,
  searchCustomers,
  syncCustomersCache,
} from './customers';

/** Under a number that the back office has for somebody else. */
const onPhone = { ...asha, mobile: '9822000000' };

beforeEach(async () => {
  await keyValue.remove('@kvr_known_customers');
  await keepToken(office.tokenFor(3));
});

it('brings every customer onto the phone and answers from there without a connection', async () => {
  const count = office.shop.customers.length;
  expect(await syncCustomersCache()).toBe(count);
  expect(await knownCustomers.list()).toHaveLength(count);

  office.faults.add({ kind: 'drop' });
  expect(await syncCustomersCache()).toBe(0);
  expect((await searchCustomers(' रमेश ')).map(({ name }) => name)).toEqual(['रमेश गुप्ता']);
  expect(await checkCustomer('+91 98220 00000')).toMatchObject({ id: 501, gstin: '27AAPFS4821K1ZR' });
});

it.each([
  ['search', () => searchCustomers('asha'), [onPhone]],
  ['check', () => checkCustomer('98220 00000'), onPhone],
  ['dues', () => getCustomerDues(501, '9822000000'), null],
])('a %s waits 2.5 seconds for the back office, then the phone answers', async (_name, look, expected) => {
  await knownCustomers.learn([onPhone]);
  office.faults.hold('kq_');
  jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask'] });
  try {
    const answer = look();
    let isIn = false;
    void answer.then(() => (isIn = true));
    await jest.advanceTimersByTimeAsync(2499);
    expect(isIn).toBe(false);
    await jest.advanceTimersByTimeAsync(1);
    expect(await answer).toEqual(expected);
  } finally {
    jest.useRealTimers();
  }
});

const ofBackOffice = () => office.shop.customers[0]!;
const owed = async (mobile: string) => (await checkCustomer(mobile))?.credit_balance;

it('counts what waits here into every answer, with and without a connection', async () => {
  const { mobile } = ofBackOffice();
  const bill = { ...soldBill, customerMobile: `+91 ${mobile}`, prevDuePaid: 128450 };
  const answer = office.faults.hold('kq_check_customer', 1);
  const early = checkCustomer(mobile);
  const { bill_id: id } = await offlineBillingStorage.enqueueOfflineBill(bill);
  answer();
  expect(await early).toMatchObject({ credit_balance: 0 });
  expect(await searchCustomers(mobile)).toMatchObject([{ credit_balance: 0 }]);
  expect(await getCustomerDues(501, mobile)).toMatchObject({ totalDue: 0 });
  await syncCustomersCache();
  office.faults.add({ kind: 'drop' });
  expect(await owed(mobile)).toBe(0);
  office.faults.clear();
  await offlineBillingStorage.removeOfflineBill(id);
  expect(await owed(mobile)).toBe(128450);
});

it('adds a refused bill to what the back office says, however long it lies here', async () => {
  const { mobile } = ofBackOffice();
  const onCredit = { ...soldBill, customerMobile: mobile, payCash: 0, payCredit: 300 };
  const { bill_id: id } = await offlineBillingStorage.enqueueOfflineBill(onCredit);
  await offlineBillingStorage.noteOfflineBill(id, { status: 'refused', lastError: 'No such lot' });
  expect(await owed(mobile)).toBe(128750);
  // Somebody else has taken most of it.
  ofBackOffice().credit_balance = 50;
  expect(await owed(mobile)).toBe(350);
  await offlineBillingStorage.removeOfflineBill(id);
});

it('follows the back office while a bill for cash waits, for a customer who was new to this phone as well', async () => {
  const { mobile } = ofBackOffice();
  const { bill_id: id } = await offlineBillingStorage.enqueueOfflineBill({
    ...soldBill,
    customerMobile: mobile,
  });
  await noteSale({ name: 'Customer 0000', mobile });
  expect(await owed(mobile)).toBe(128450);
  ofBackOffice().credit_balance = 0;
  await syncCustomersCache();
  expect((await knownCustomers.withMobile(mobile))?.credit_balance).toBe(0);
  await offlineBillingStorage.removeOfflineBill(id);
});

it('counts a payment once whose answer was lost, and one that is booked while somebody asks', async () => {
  const { mobile } = ofBackOffice();
  await checkCustomer(mobile);
  const paid = { ...soldBill, customerMobile: mobile, clientRef: 'kvr-1', prevDuePaid: 450 };
  const { bill_id: id } = await offlineBillingStorage.enqueueOfflineBill(paid);
  ofBackOffice().credit_balance = 128000;
  expect(await owed(mobile)).toBe(128000);
  expect(await owed(mobile)).toBe(128000);

  // The answer to an earlier question comes behind the booking.
  ofBackOffice().credit_balance = 128450;
  const answer = office.faults.hold('kq_check_customer', 1);
  const early = checkCustomer(mobile);
  await bookDues({ mobile, rupees: -450 }, 'kvr-1');
  answer();
  expect(await early).toMatchObject({ credit_balance: 128000 });
  await offlineBillingStorage.removeOfflineBill(id);
});

it('asks for a mobile only with all its digits', async () => {
  expect(await checkCustomer('98220 0000')).toBeNull();
  expect(await searchCustomers('  ')).toEqual([]);
  expect(office.requests).toEqual([]);
  expect(await checkCustomer('98220 00000')).toMatchObject({ id: 501 });
  expect(await checkCustomer('9999999999')).toBeNull();
});

it('names the open bills behind what a customer owes, and nothing for a walk-in', async () => {
  const dues = await getCustomerDues(501, '9822000000');
  expect(dues).toMatchObject({ customerId: 501, totalDue: 128450 });
  expect(dues?.bills.reduce((sum, { balance }) => sum + balance, 0)).toBe(128450);
  expect(await getCustomerDues(0, '')).toMatchObject({ totalDue: 0, bills: [] });
});

it('reads odd rows without failing', () => {
  expect(mapCustomer({ id: '12', is_vip: '1', lat: 'x', credit_balance: '-50.5', address: null })).toEqual({
    id: 12,
    name: 'Guest',
    mobile: '',
    credit_balance: -50.5,
    is_vip: true,
  });
  expect(mapCustomer({ segment: 'vip' }).is_vip).toBe(true);
});

it('counts once what an earlier version has sold and left waiting, whose balances had it in them', async () => {
  const { mobile } = ofBackOffice();
  const bill = {
    ...soldBill,
    customerMobile: mobile,
    payCash: 0,
    payCredit: 300,
    tempId: -1,
    status: 'pending',
  };
  const payment = { id: 'pay-1', kind: 'action', action: 'kq_save_payment_in', params: { amount: '1000' } };
  const kept = {
    '@kvr_customers_cache': [null, { ...asha, id: 501, mobile, credit_balance: 128450 + 300 - 1000 }],
    '@kvr_offline_bills_queue': [bill],
    '@kvr_outbox_v1': [{ ...payment, record: `dues of ${mobile}`, status: 'pending' }],
  };
  for (const [key, list] of Object.entries(kept)) await keyValue.set(key, JSON.stringify(list));
  const { checkCustomer: check } = restart(() => require('./customers') as typeof Customers);
  office.faults.add({ kind: 'drop' });
  expect(await check(mobile)).toMatchObject({ name: 'Asha Rao', credit_balance: 127750 });
  office.faults.clear();
  expect(await check(mobile)).toMatchObject({ credit_balance: 127750 });
  for (const key of Object.keys(kept)) await keyValue.remove(key);
});
