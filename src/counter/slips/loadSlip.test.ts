import { asha, katli, looseKatli } from '../../../tests/examples';
import { GUEST_CUSTOMER } from '../../foundation/records/customerRecords';
import { checkoutStateOf, FIRST_SALE_DEFAULTS } from '../checkout/checkoutState';
import { parseScannedSlip } from './scanOrderSlip';
import { usePOSStore } from '../cart/cartStore';
import { loadSlipIntoBill } from './loadSlip';

const store = usePOSStore.getState();
const bills = () => usePOSStore.getState().bills;

const slip = {
  customer: { found: false, name: 'Ravi', mobile: '+91 98765 01234', address: 'Baner' },
  items: [
    { product_id: 1, quality_id: 11, grams: 500, quantity: 2 },
    { product_id: 1, quality_id: 12, grams: 750 },
    { product_id: 9, quality_id: 1, grams: 250, raw_line: 'kuch mitha' },
    { product_id: 1, quality_id: 11, product_name: 'Katli' },
  ],
  scheduled_date_raw: 'Sunday',
  advance_amount: 300,
  is_potential_duplicate: true,
  duplicate_order_id: 7,
};

beforeEach(() => store.resetStore());

test('lines with known products are added to the bill, as packs if possible, and the rest is listed', () => {
  expect(loadSlipIntoBill(parseScannedSlip(slip), [katli])).toEqual({
    added: 2,
    unmatched: ['kuch mitha', 'Katli'],
  });
  const [bill] = bills();
  expect(bill!.cart.map(({ pack_id, grams, qty, amount }) => [pack_id, grams, qty, amount])).toEqual([
    [2, 1000, 2, 1300],
    [null, 750, 1, 1200],
  ]);
  expect(bill!.order_draft).toMatchObject({
    name: 'Ravi',
    date: '',
    dateWords: 'Sunday',
    orderType: 'delivery',
    advance: 300,
    advanceMode: 'Cash',
    duplicateOrderId: 7,
    unmatched: ['kuch mitha', 'Katli'],
  });
});

test.each<[string, () => void, object, { bills: number; customer: number }]>([
  ['an empty bill takes it', () => {}, slip.customer, { bills: 1, customer: 0 }],
  [
    'a bill with goods is left alone',
    () => store.addItemWithDetails(katli, katli.qualities[0]!, null, looseKatli.grams, 1),
    slip.customer,
    { bills: 2, customer: 0 },
  ],
  [
    'nobody’s order goes to the customer who was chosen before',
    () => store.setCustomer(asha),
    slip.customer,
    { bills: 2, customer: 0 },
  ],
  [
    'a slip without a number is the chosen customer’s',
    () => store.setCustomer(asha),
    { name: 'A. Rao' },
    { bills: 1, customer: asha.id },
  ],
  [
    'a known customer comes along',
    () => {},
    { ...slip.customer, found: true, id: 44 },
    { bills: 1, customer: 44 },
  ],
])('%s', (_name, before, customer, expected) => {
  before();
  loadSlipIntoBill(parseScannedSlip({ ...slip, customer }), [katli]);
  expect(bills()).toHaveLength(expected.bills);
  expect(store.getActiveCustomer().id).toBe(expected.customer);
});

test('correcting a wrongly recognised customer changes the address, but keeps the rest of the slip', () => {
  const customer = { found: true, id: 44, name: 'Kiran', mobile: '9820044444', address: '10, Paud Road' };
  loadSlipIntoBill(parseScannedSlip({ ...slip, customer, scheduled_date_raw: 'kal' }), [katli]);
  const sale = () => checkoutStateOf(store.getActiveBill(), FIRST_SALE_DEFAULTS);
  expect(sale().address).toBe('10, Paud Road');
  store.setCustomer(GUEST_CUSTOMER);
  store.setCustomer({ ...asha, address: '4, Aundh Road' });
  expect(sale()).toMatchObject({ address: '4, Aundh Road', schedule: 'tomorrow', advance: '300' });
});
