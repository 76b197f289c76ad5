import fc from 'fast-check';
import { asha, openBill } from '../../../tests/examples';
import type { PosBill } from '../../foundation/records/saleRecords';
import { dayInIndia, shiftDay } from '../../foundation/texts/time';
import { checkoutMoney } from './checkoutMoney';
import { type CheckoutAction, checkoutReducer, type CheckoutState, START } from './checkoutState';
import type { LocationRequest } from './delivery/placeEntries';
import {
  billInput,
  billResult,
  creditFault,
  isBooking,
  orderFault,
  orderInput,
  orderResult,
  saleOf,
  type Sale,
} from './saleSave';
import { buildScheduledAt } from './schedule';
import { dayChips } from './sections/ScheduleSection';

const KNOWN = { ...asha, credit_balance: 200 };

const BANKS = [11, 12].map((id) => ({
  id,
  bank_name: `Bank ${id}`,
  account_no: '',
  upi_id: '',
  show_qr: true,
}));

const asked: LocationRequest = { phone: '9820012345', since: '', via: '', sentAt: 0, isAnswered: false };

const state = (entries: Partial<CheckoutState> = {}): CheckoutState => ({ ...START, ...entries });
const money = (subtotal: number, entries: Partial<CheckoutState> = {}, bill: Partial<PosBill> = {}) =>
  checkoutMoney(state(entries), { ...openBill, ...bill }, subtotal);
const saleFault = (made: Sale): string => creditFault(made) || orderFault(made);
const sale = (subtotal: number, entries: Partial<CheckoutState> = {}, bill: Partial<PosBill> = {}) =>
  saleOf(state(entries), { ...openBill, ...bill }, money(subtotal, entries, bill), BANKS);

describe('money', () => {
  test.each<[string, number, Partial<CheckoutState>, Partial<PosBill>, object]>([
    [
      '10 % of 1,235',
      1235,
      { discountMode: 'percent', discount: '10' },
      {},
      { billDiscount: 124, billTotal: 1111 },
    ],
    ['12.5 % of 100', 100, { discountMode: 'percent', discount: '12.5' }, {}, { billDiscount: 13 }],
    [
      'more discount than goods',
      1500,
      { discount: '2000' },
      { packaging_charge: 20 },
      { billDiscount: 1500, billTotal: 20 },
    ],
    ['half a rupee rounds up', 1234.5, {}, {}, { roundOff: 0.5, billTotal: 1235 }],
    ['a little less rounds down', 1234.49, {}, {}, { roundOff: -0.49, billTotal: 1234 }],
    ['no rounding', 468.5, { roundOff: false }, {}, { roundOff: 0, billTotal: 468.5 }],
    [
      'a bill collects earlier dues',
      500,
      {},
      { customer: KNOWN },
      { previousDue: 200, toCollect: 700, collected: 700 },
    ],
    [
      'an order does not',
      500,
      { documentType: 'pickup' },
      { customer: KNOWN },
      { previousDue: 200, toCollect: 500 },
    ],
    [
      'an order books no more than its total',
      500,
      { documentType: 'pickup', received: '700' },
      { customer: KNOWN },
      { collected: 500, balance: 0 },
    ],
    [
      'an advance held pays first',
      500,
      {},
      { customer: { ...KNOWN, credit_balance: -600 } },
      { toCollect: 0, collected: 0 },
    ],
    [
      'a pickup has no delivery',
      500,
      { documentType: 'pickup', deliveryCharge: '40' },
      {},
      { deliveryCharge: 0 },
    ],
    ['a delivery has', 500, { documentType: 'delivery', deliveryCharge: '40' }, {}, { billTotal: 540 }],
    [
      'UPI for a part',
      800,
      { method: 'upi', upiReceived: '500', received: '500' },
      {},
      { collected: 500, balance: 300 },
    ],
    [
      'a large note of a walk-in',
      280,
      { received: '500' },
      {},
      { collected: 280, balance: 0, surplus: { dues: 0, advance: 0, change: 220 } },
    ],
    [
      'a large note of a customer',
      280,
      { received: '500' },
      { customer: { ...KNOWN, credit_balance: 50 } },
      { collected: 500, balance: 0, surplus: { dues: 50, advance: 170, change: 0 } },
    ],
    [
      'more than an advance leaves to pay',
      280,
      { received: '200' },
      { customer: { ...KNOWN, credit_balance: -100 } },
      { collected: 200, toCollect: 180, surplus: { dues: 0, advance: 20, change: 0 } },
    ],
    ['nothing received', 800, { paymentReceived: false }, {}, { collected: 0, balance: 800 }],
  ])('%s', (_name, subtotal, entries, bill, expected) => {
    expect(money(subtotal, entries, bill)).toMatchObject(expected);
  });

  test('whatever is typed, the parts make the bill, nothing is negative and no rupee vanishes', () => {
    const amount = fc.oneof(
      fc.constant(''),
      fc.double({ min: 0, max: 9000, noNaN: true }).map((value) => value.toFixed(2)),
    );
    const rows = fc.array(fc.record({ bankId: fc.constantFrom(null, 11, 12), amount }), { maxLength: 3 });
    fc.assert(
      fc.property(
        fc.integer({ min: 1, max: 2_000_000 }),
        fc.record({
          method: fc.constantFrom('cash' as const, 'upi' as const, 'split' as const, 'udhaar' as const),
          discountMode: fc.constantFrom('amount' as const, 'percent' as const),
          discount: amount,
          roundOff: fc.boolean(),
          paymentReceived: fc.boolean(),
          upiReceived: amount,
          received: amount,
          splitRows: rows.map((list) => list.map((row, index) => ({ ...row, id: String(index), label: '' }))),
        }),
        fc.integer({ min: 0, max: 100 }),
        fc.integer({ min: -3000, max: 3000 }),
        (paise, entries, packaging, due) => {
          const made = sale(paise / 100, entries, {
            packaging_charge: packaging,
            customer: { ...KNOWN, credit_balance: due },
          });
          const { payCash, payUpi, payCredit, prevDuePaid, prevDueUpi } = made.payment;
          const sent = billInput(made);
          const shown = billResult(made, { bill_id: 1, bill_no: '' }, false);
          expect(payCash + payUpi + payCredit).toBeCloseTo(sent.totalAmount, 2);
          expect(payCash + payUpi + prevDuePaid).toBeCloseTo(shown.total_collected, 2);
          const { surplus, ...amounts } = made.money;
          const parts = [payCash, payUpi, payCredit, prevDuePaid, prevDueUpi];
          for (const value of [...parts, ...Object.values(surplus), ...Object.values(amounts)]) {
            if (value !== made.money.roundOff && value !== due) expect(value).toBeGreaterThanOrEqual(0);
          }
          expect(sent.totalAmount).toBe(shown.total_amount);
          expect(sent.billDiscount).toBeLessThanOrEqual(sent.subtotal);
        },
      ),
    );
  });
});

describe('what is sent', () => {
  test('a walk-in pays cash and needs no number', () => {
    const made = sale(480);
    expect(saleFault(made)).toBe('');
    expect(billInput(made)).toMatchObject({
      payCash: 480,
      payUpi: 0,
      payCredit: 0,
      customerName: 'Guest',
      gstType: 'cash',
    });
  });

  test('money above the bill goes to earlier dues, by the way it was paid', () => {
    const upi = sale(500, { method: 'upi', upiReceived: '700', received: '700' }, { customer: KNOWN });
    expect(billInput(upi)).toMatchObject({
      payUpi: 500,
      prevDuePaid: 200,
      prevDueUpi: 200,
      prevDueMode: 'Bank',
      bankAccountId: 11,
    });
    const rows = [
      { id: '1', label: 'Cash', bankId: null, amount: '600' },
      { id: '2', label: 'Bank', bankId: 12, amount: '100' },
    ];
    expect(billInput(sale(500, { method: 'split', splitRows: rows }, { customer: KNOWN }))).toMatchObject({
      payCash: 500,
      payUpi: 0,
      prevDuePaid: 200,
      prevDueUpi: 100,
      prevDueMode: 'Cash',
      bankAccountId: 12,
    });
  });

  test('a walk-in who splits gets the change out of the cash', () => {
    const splitRows = [
      { id: '1', label: 'Cash', bankId: null, amount: '500' },
      { id: '2', label: 'Bank', bankId: 12, amount: '50' },
    ];
    const made = sale(105, { method: 'split', splitRows });
    expect(made.money.surplus.change).toBe(445);
    expect(billInput(made)).toMatchObject({ payCash: 55, payUpi: 50, payCredit: 0, prevDuePaid: 0 });
  });

  test('a UPI payment goes to the chosen account, or the first when that one is gone', () => {
    const account = (bankId: number) => billInput(sale(50, { method: 'upi', bankId })).bankAccountId;
    expect([0, 12, 99].map(account)).toEqual([11, 12, 11]);
  });

  test('half a number is nobody’s', () => {
    expect(billInput(sale(50, { searchText: '982' }))).toMatchObject({
      customerMobile: '',
      customerName: 'Guest',
    });
  });

  test('a typed number without a name, and a GST number on a cash bill', () => {
    expect(billInput(sale(50, { searchText: '98200-12345', gstin: '27AAAPL1234C1Z5' }))).toMatchObject({
      customerMobile: '9820012345',
      customerName: 'Customer 2345',
      docType: 'cash',
      gstType: 'gst',
    });
  });

  test.each<[string, Partial<CheckoutState>, string]>([
    [
      'credit without a number',
      { method: 'udhaar' },
      '₹500 udhaar reh raha hai — customer ka 10-digit mobile daaliye, ya poora payment lijiye.',
    ],
    ['credit with one', { method: 'udhaar', searchText: '9820012345' }, ''],
    ['half a rupee of credit', { received: '499.50' }, ''],
    [
      'a delivery without a place',
      { documentType: 'delivery', method: 'cod' },
      'Address likhiye, map pe pin lagaiye, ya "WhatsApp pe location mangao" dabaiye.',
    ],
    [
      'a delivery whose place was asked for',
      {
        documentType: 'delivery',
        method: 'cod',
        searchText: '+91 98200 12345',
        locationRequest: asked,
      },
      '',
    ],
    [
      'a gift without its receiver',
      {
        documentType: 'delivery',
        address: 'Baner',
        gift: true,
        method: 'cash',
        receiverName: 'Om',
        receiverMobile: '123',
      },
      'Gift order: receiver ka naam aur 10-digit mobile likhiye.',
    ],
    [
      'a place that is out of reach',
      { documentType: 'delivery', address: 'Leh', method: 'cod', rules: { ok: false, error: 'Too far' } },
      'Too far',
    ],
    [
      'too much advance',
      { documentType: 'pickup', schedule: 'tomorrow', advance: '502' },
      'Advance total se zyada nahi ho sakta.',
    ],
    [
      'an advance from nobody',
      { documentType: 'pickup', schedule: 'tomorrow', advance: '100' },
      'Advance ke liye customer ka 10-digit mobile chahiye.',
    ],
  ])('%s', (_name, entries, fault) => expect(saleFault(sale(500, entries))).toBe(fault));

  test('a booking sends its advance as payment and tells what is left', () => {
    const entries = {
      documentType: 'pickup',
      schedule: 'tomorrow',
      advance: '200',
      advanceMode: 'UPI',
      searchText: '9820012345',
    } as const;
    const made = sale(500, entries);
    expect(isBooking(made.state)).toBe(true);
    expect(orderInput(made)).toMatchObject({
      payCash: 0,
      payUpi: 200,
      payCredit: 0,
      bankAccountId: 11,
      isBooking: true,
      payCod: false,
      reminderDaysBefore: 2,
    });
    expect(orderResult(made, { order_id: 31, tracking_url: '' }, false)).toMatchObject({
      bill_no: 'Order #31',
      new_balance: 300,
      payment_method: 'cod',
      order_note: `📅 Booking ${shiftDay(dayInIndia(), 1)} 11:00 · advance ₹200 · baaki ₹300 · reminder 2 din pehle`,
    });
  });
});

describe('schedule', () => {
  const today = dayInIndia();
  const custom = (customDate: string, customTime = ''): object =>
    buildScheduledAt({ schedule: 'custom', slot: '', customDate, customTime });

  test('slots name their time', () => {
    const at = (slot: string): string =>
      (
        buildScheduledAt({ schedule: 'slot', slot, customDate: '', customTime: '' }) as { at: string }
      ).at.slice(11);
    expect(['7 pm - 9 pm', '12am', '12:30 pm', 'Evening'].map(at)).toEqual([
      '19:00',
      '00:00',
      '12:30',
      '18:00',
    ]);
  });

  test('dates and hours that do not exist are refused like those of the wrong form', () => {
    const date = { error: 'Date chuniye (ya YYYY-MM-DD likhiye).' };
    expect(custom('2027-2-3')).toEqual(date);
    expect(custom('2027-02-31')).toEqual(date);
    expect(custom(shiftDay(today, -1))).toEqual({ error: 'Purani date nahi chalegi.' });
    expect(custom(today, '25:99')).toEqual({ error: 'Time HH:MM mein likhiye.' });
    expect(custom(today, '9:30')).toEqual({ at: `${today} 09:30`, slot: '' });
  });

  test("the shop's day counts, also on a phone that is set to another part of the world", () => {
    // Past midnight in the shop, and still the evening before on the phone.
    jest.useFakeTimers({ now: Date.parse('2026-12-25T00:30:00+05:30') });
    expect(new Date().getDate()).toBe(24);
    expect(dayChips()[0]).toEqual({ day: '2026-12-25', name: 'Aaj', date: '25 Dec' });
    expect(custom('2026-12-24')).toEqual({ error: 'Purani date nahi chalegi.' });
    const wanted = (customDate: string) =>
      isBooking(state({ documentType: 'pickup', schedule: 'custom', customDate }));
    expect(['2026-12-25', '2026-12-26'].map(wanted)).toEqual([false, true]);
    jest.useRealTimers();
  });
});

describe('entries', () => {
  const run = (start: CheckoutState, ...actions: CheckoutAction[]): CheckoutState =>
    actions.reduce(checkoutReducer, start);
  const shown = (bill: Partial<PosBill> = {}, visible = true): CheckoutAction => ({
    type: 'shown',
    visible,
    bill: { ...openBill, ...bill },
    today: '2026-12-25',
  });

  test('the next bill starts afresh but keeps the habits', () => {
    const typed = run(
      START,
      shown(),
      { type: 'methodChosen', method: 'upi' },
      { type: 'upiTyped', amount: '40' },
      { type: 'typed', field: 'note', value: 'No sugar' },
      { type: 'searchTyped', text: '98200' },
    );
    expect(run(typed, shown({}, false), shown())).toMatchObject({
      note: 'No sugar',
      searchText: '98200',
      received: '40',
    });
    const next = run(typed, shown({ created_at: 'later' }));
    expect(next).toMatchObject({ note: '', searchText: '', received: '', upiReceived: '', method: 'upi' });
  });

  test('credit is given once: the next customer pays at once', () => {
    const credit = run(
      START,
      shown(),
      { type: 'methodChosen', method: 'udhaar' },
      { type: 'typed', field: 'paymentReceived', value: false },
    );
    expect(run(credit, shown({ created_at: 'later' }))).toMatchObject({
      method: 'cash',
      paymentReceived: true,
    });
  });

  test('a customer whom only the phone knows comes and goes whole', () => {
    const phoneOnly = {
      id: -17,
      name: 'Ravi',
      mobile: '9820012345',
      credit_balance: 0,
      gstin: '27AAAPL1234C1Z5',
    };
    const made = run(START, shown(), shown({ customer: phoneOnly }));
    const soldTo = (entries: CheckoutState, bill: Partial<PosBill>) => {
      const { customerMobile, customerName, gstin } = billInput(sale(10, entries, bill));
      return [customerMobile, customerName, gstin];
    };
    const ravi = [phoneOnly.mobile, 'Ravi', phoneOnly.gstin];
    expect(soldTo(made, { customer: phoneOnly })).toEqual(ravi);
    const byName = run(made, { type: 'searchModeChosen', searchMode: 'name' });
    expect(soldTo(byName, { customer: phoneOnly })).toEqual(ravi);
    const back = run(byName, { type: 'searchModeChosen', searchMode: 'mobile' });
    expect(soldTo(back, { customer: phoneOnly })).toEqual(ravi);
    const other = run(made, { type: 'searchTyped', text: '9820054321' }, shown());
    expect(soldTo(other, {})).toEqual(['9820054321', 'Customer 4321', '']);
  });

  test('somebody who was not found by name keeps it for the number that is typed next', () => {
    const named = run(
      START,
      { type: 'searchModeChosen', searchMode: 'name' },
      { type: 'searchTyped', text: 'Ravi' },
      { type: 'typed', field: 'typedName', value: 'Ravi Teja' },
      { type: 'searchModeChosen', searchMode: 'mobile' },
    );
    const nameWith = (text: string) =>
      billInput(sale(10, run(named, { type: 'searchTyped', text }))).customerName;
    expect(nameWith('9820012345')).toBe('Ravi Teja');
    expect(billInput(sale(10, named)).customerName).toBe('Guest');
    const again = run(
      named,
      { type: 'searchTyped', text: '9820012345' },
      { type: 'searchModeChosen', searchMode: 'name' },
    );
    expect(again.typedName).toBe('');
  });

  test('a walk-in’s GST number goes when the sheet is closed, a customer’s stays', () => {
    const gstin = { type: 'typed', field: 'gstin', value: '27AAAPL1234C1Z5' } as const;
    const reopened = (bill: Partial<PosBill>) =>
      run(START, shown(bill), gstin, shown(bill, false), shown(bill)).gstin;
    expect(reopened({})).toBe('');
    expect(reopened({ customer: KNOWN })).toBe(gstin.value);
  });

  test('the way of paying follows the document', () => {
    const order = run(START, shown(), { type: 'documentChosen', documentType: 'delivery' });
    expect(order.method).toBe('cod');
    expect(run(order, { type: 'typed', field: 'gift', value: true }).method).toBe('cash');
    expect(run(order, { type: 'documentChosen', documentType: 'gst' }).method).toBe('cash');
  });

  test('a gift or a parcel that is none after all is paid on delivery again, unless cash was taken', () => {
    const gift = (value: boolean) => ({ type: 'typed', field: 'gift', value }) as const;
    const rules = (lane: string) => ({ type: 'rulesLoaded', rules: { ok: true, lane } }) as const;
    const silence = { type: 'rulesLoaded', rules: null } as const;
    const order = run(START, shown(), { type: 'documentChosen', documentType: 'delivery' });
    const after = (...actions: CheckoutAction[]) => run(order, ...actions).method;
    expect(after(gift(true), gift(false))).toBe('cod');
    expect(after(gift(true), shown({ created_at: 'later' }))).toBe('cod');
    expect(after(rules('courier'), rules('local'))).toBe('cod');
    expect(after(rules('courier'), silence, { type: 'typed', field: 'note', value: 'Call first' })).toBe(
      'cash',
    );
    expect(after(gift(true), { type: 'typed', field: 'received', value: '500' }, gift(false))).toBe('cash');
    expect(after(gift(true), { type: 'methodChosen', method: 'cash' }, gift(false))).toBe('cash');
  });

  test('split rows offer what is still open', () => {
    const add = { type: 'splitAdded', bank: null, toCollect: 1000 } as const;
    const first = run(START, add);
    const second = run(first, { type: 'splitTyped', id: first.splitRows[0]!.id, amount: '600' }, add);
    expect(second.splitRows.map(({ amount }) => amount)).toEqual(['600', '400']);
  });

  describe('the place of a delivery', () => {
    const pin = { lat: 18.5, lng: 73.8, tag: 'Pinned' };
    const asha = { ...KNOWN, address: 'Asha’s door' };
    const ravi = { ...KNOWN, id: 32, mobile: '9820022222', address: 'Ravi’s door' };
    const pinned: CheckoutAction = { type: 'pinFound', pin };
    const typed: CheckoutAction = { type: 'addressTyped', address: 'Flat 3, Baner' };

    test('a typed charge holds for its own bill and customer alone', () => {
      const rules = { type: 'rulesLoaded', rules: { ok: true, deliveryCharge: 40 } } as const;
      const free = run(START, shown(), rules, { type: 'chargeTyped', charge: '0' }, rules);
      expect(free.deliveryCharge).toBe('0');
      expect(run(free, shown({ created_at: 'later' }), rules).deliveryCharge).toBe('40');
      const ashas = run(START, shown({ customer: asha }), { type: 'chargeTyped', charge: '90' });
      expect(run(ashas, shown({ customer: ravi })).deliveryCharge).toBe('0');
      expect(run(ashas, shown({ customer: ravi }), rules).deliveryCharge).toBe('40');
      const courier = { ok: true, lane: 'courier', deliveryCharge: 40, shippingFee: 105 };
      expect(run(START, { type: 'rulesLoaded', rules: courier }).deliveryCharge).toBe('105');
    });

    test.each<[string, Partial<PosBill>[], Partial<CheckoutState>]>([
      [
        'leaves with one customer for the next',
        [{ customer: asha }, { customer: ravi }],
        { pin: null, address: 'Ravi’s door' },
      ],
      ['leaves with a customer who is cleared', [{ customer: asha }, {}], { pin: null, address: '' }],
      ['stays when its customer is found', [{}, { customer: asha }], { pin, address: 'Flat 3, Baner' }],
      [
        'stays when the back office knows whom the phone knew',
        [{ customer: { ...asha, id: -17 } }, { customer: asha }],
        { pin, address: 'Flat 3, Baner' },
      ],
      ['stays while the sheet is closed', [{}, {}], { pin, address: 'Flat 3, Baner' }],
    ])('%s', (_name, [before, now], expected) => {
      const entered = run(START, shown(before), typed, pinned);
      expect(run(entered, shown(before, false), shown(now))).toMatchObject(expected);
    });

    test('an address takes its own pin along, not one that somebody stood at', () => {
      const saved = { ...pin, tag: 'Home', ofAddress: true };
      const home: CheckoutAction = { type: 'addressChosen', address: 'Home, Aundh', pin: saved };
      expect(run(START, home).pin).toEqual(saved);
      expect(run(START, home, typed).pin).toBeNull();
      expect(run(START, pinned, typed).pin).toEqual(pin);
      expect(run(START, pinned, { ...home, pin: null }).pin).toBeNull();
    });

    test('what comes back too late is nobody’s', () => {
      const asked = run(START, shown({ customer: asha }), typed);
      const late = { ...pinned, wantedFor: asked.seen };
      expect(run(asked, late).pin).toEqual(pin);
      expect(run(asked, shown({ customer: ravi }), late).pin).toBeNull();
      expect(run(asked, shown({ customer: asha, created_at: 'later' }), late).pin).toBeNull();
      expect(run(asked, { ...pinned, lookedUp: 'Flat 3' }).pin).toBeNull();
    });

    test('a place that was shared on WhatsApp belongs to its number', () => {
      const number = (text: string): CheckoutAction => ({ type: 'searchTyped', text });
      const sent = run(START, shown(), number(asked.phone), { type: 'locationAsked', request: asked });
      const place = { lat: 18.5, lng: 73.8, address: 'Paud Road' };
      const shared = run(sent, { type: 'locationShared', request: asked, place });
      expect(shared).toMatchObject({ address: 'Paud Road', pin: { lat: 18.5, tag: 'WhatsApp' } });
      expect(run(sent, typed, { type: 'locationShared', request: asked, place }).address).toBe(
        'Flat 3, Baner',
      );
      // A number that is being corrected is nobody else's yet.
      expect(run(shared, number('982001234'), number(asked.phone)).pin).not.toBeNull();
      expect(run(shared, number('9820054321'))).toMatchObject({ pin: null, locationRequest: null });
    });
  });

  test('a paper slip fills its bill once', () => {
    const order_draft = {
      mobile: '9820012345',
      name: 'Ravi',
      orderType: 'pickup' as const,
      address: '',
      date: '2026-12-26',
      time: '',
      advance: 100,
      advanceMode: 'UPI' as const,
      notes: 'Gift wrap',
      slipPhotoUrl: '',
      unmatched: [],
    };
    const filled = run(START, shown({ order_draft }));
    expect(filled).toMatchObject({
      documentType: 'pickup',
      schedule: 'tomorrow',
      customTime: '17:00',
      searchText: '9820012345',
      typedName: 'Ravi',
      advance: '100',
      note: 'Gift wrap',
    });
    const changed = run(
      filled,
      { type: 'documentChosen', documentType: 'cash' },
      shown({ order_draft }, false),
      shown({ order_draft }),
    );
    expect(changed.documentType).toBe('cash');
  });
});
