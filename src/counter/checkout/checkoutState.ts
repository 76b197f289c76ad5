import { num, roundPaise } from '../../foundation/texts/numbers';
import { digitsOf, lastTen } from '../../foundation/texts/mobile';
import { newReference } from '../../foundation/texts/reference';
import {
  type CatalogBank,
  type Customer,
  GUEST_CUSTOMER,
  type OrderDraft,
  type PosBill,
} from '../../foundation/records/saleRecords';
import { shiftDay } from '../../foundation/texts/time';
import type { CustomerDues } from '../../customers/customers';
import {
  FRESH_PLACE,
  isCourier,
  type LocationRequest,
  NO_PLACE,
  type PlaceAction,
  type PlaceEntries,
  reducePlace,
} from './delivery/placeEntries';
import { type DocumentType, isOrderType, needsAddress } from './documentTypes';

export type PaymentMethod = 'cash' | 'upi' | 'split' | 'udhaar' | 'cod';
type SplitRow = { id: string; label: string; bankId: number | null; amount: string };
export type ScheduleMode = 'now' | 'slot' | 'tomorrow' | 'custom';

/** What is typed for one bill; the next bill starts afresh. */
type BillEntries = PlaceEntries & {
  /** What was entered stopped the last save: the reason shows as long as it holds. */
  isStopped: boolean;
  /** Why the last save failed, and the sale that it speaks of: another one may go through. */
  failure: { reason: string; sale: string } | null;
  searchText: string;
  typedName: string;
  gstin: string;
  prepMinutes: string;
  gift: boolean;
  receiverName: string;
  receiverMobile: string;
  giftMessage: string;
  schedule: ScheduleMode;
  slot: string;
  advance: string;
  advanceMode: 'Cash' | 'UPI';
  upiReceived: string;
  splitRows: SplitRow[];
  paymentReceived: boolean;
  received: string;
  note: string;
};

/** The salesman's habits, kept from bill to bill; only credit is given anew each time. */
type Habits = {
  documentType: DocumentType;
  searchMode: 'mobile' | 'name';
  method: PaymentMethod;
  /** Cash stands in for payment on delivery, which a gift or a parcel does not allow. */
  isCodHeld: boolean;
  /** 0 means the first bank. */
  bankId: number;
  customDate: string;
  customTime: string;
  reminderDays: number;
  rateNote: string;
};

/** Read from the bill at each opening. */
type DiscountEntries = {
  discountMode: 'amount' | 'percent';
  discount: string;
  roundOff: boolean;
  discountOpen: boolean;
};

export type CheckoutState = BillEntries &
  Habits &
  DiscountEntries & {
    noteOpen: boolean;
    saving: boolean;
    dues: CustomerDues | null;
    /** What the entries belong to; a difference to what is shown now is a change of bill or customer. */
    seen: { visible: boolean; billKey: string; customer: Customer; prefilledKey: string };
  };

const FRESH_ENTRIES: BillEntries = {
  ...FRESH_PLACE,
  isStopped: false,
  failure: null,
  searchText: '',
  typedName: '',
  gstin: '',
  prepMinutes: '20',
  gift: false,
  receiverName: '',
  receiverMobile: '',
  giftMessage: '',
  schedule: 'now',
  slot: '',
  advance: '',
  advanceMode: 'Cash',
  upiReceived: '',
  splitRows: [],
  paymentReceived: true,
  received: '',
  note: '',
};

export const START: CheckoutState = {
  ...FRESH_ENTRIES,
  documentType: 'cash',
  searchMode: 'mobile',
  method: 'cash',
  isCodHeld: false,
  bankId: 0,
  customDate: '',
  customTime: '',
  reminderDays: 2,
  rateNote: '',
  discountMode: 'amount',
  discount: '',
  roundOff: true,
  discountOpen: false,
  noteOpen: false,
  saving: false,
  dues: null,
  seen: { visible: false, billKey: '', customer: GUEST_CUSTOMER, prefilledKey: '' },
};

/** A bill keeps its tab's id after a sale; only with the time of its making does it name one sale. */
export const billKeyOf = (bill: PosBill): string => `${bill.id} ${bill.created_at}`;

export const customerKeyOf = ({ id, mobile }: Customer): string => `${id} ${mobile}`;

/** Only the back office's own customers count as chosen; others are known by number and name alone. */
export const isChosen = (customer: Customer): boolean => customer.id > 0;

/** Somebody whose sales this phone remembers, but whom the back office has not told it of. */
export const isKnownHere = (customer: Customer): boolean => !isChosen(customer) && customer.mobile !== '';

/** The customer's name as somebody knows or typed it; empty for a stranger. Its box stands beside a number alone. */
export function nameOf(state: CheckoutState, { customer }: Pick<PosBill, 'customer'>): string {
  if (isChosen(customer)) return customer.name;
  return state.searchText || isKnownHere(customer) ? state.typedName.trim() : '';
}

/** Who the sale goes to: the chosen customer, else whoever was typed. Half a number is nobody's. */
export function buyerOf(
  state: CheckoutState,
  { customer }: Pick<PosBill, 'customer'>,
): { mobile: string; name: string } {
  if (isChosen(customer)) return { mobile: customer.mobile, name: customer.name };
  const typed = digitsOf(state.searchMode === 'mobile' ? state.searchText : customer.mobile);
  const mobile = typed.length >= 10 ? typed : '';
  return { mobile, name: nameOf(state, { customer }) || (mobile ? `Customer ${mobile.slice(-4)}` : 'Guest') };
}

type Typed = keyof Omit<
  CheckoutState,
  keyof PlaceEntries | 'seen' | 'saving' | 'splitRows' | 'dues' | 'searchText' | 'isStopped' | 'failure'
>;

export type CheckoutAction =
  | { type: 'shown'; visible: boolean; bill: PosBill; today: string }
  | { [Field in Typed]: { type: 'typed'; field: Field; value: CheckoutState[Field] } }[Typed]
  /** What was looked up is dropped when it comes back to another sale than it was wanted for. */
  | (PlaceAction & { wantedFor?: CheckoutState['seen'] })
  | { type: 'documentChosen'; documentType: DocumentType }
  | { type: 'methodChosen'; method: PaymentMethod }
  | { type: 'searchModeChosen'; searchMode: 'mobile' | 'name' }
  | { type: 'searchTyped'; text: string }
  | { type: 'discountModeChosen'; mode: 'amount' | 'percent' }
  | { type: 'upiTyped'; amount: string }
  | { type: 'splitAdded'; bank: CatalogBank | null; toCollect: number }
  | { type: 'splitTyped'; id: string; amount: string }
  | { type: 'splitRemoved'; id: string }
  | { type: 'duesLoaded'; dues: CustomerDues | null }
  | { type: 'customerRecalled'; customer: Customer; draft: OrderDraft | undefined }
  | { type: 'saveStarted' }
  | { type: 'saveStopped' }
  | { type: 'saveFailed'; reason: string; sale: string }
  | { type: 'ratesChanged' }
  | { type: 'saved' };

/** What the rows of a split payment come to. */
export const splitSum = (rows: SplitRow[]): number =>
  roundPaise(rows.reduce((sum, { amount }) => sum + Math.max(0, num(amount.trim())), 0));

const discountOf = (bill: PosBill): DiscountEntries => {
  const given = bill.discount > 0;
  return {
    discountMode: given ? bill.discount_type : 'amount',
    discount: given ? String(bill.discount) : '',
    discountOpen: given,
    roundOff: true,
  };
};

/** What the entries take from the bill's customer; one whom only the phone knows is typed in again. */
function customerEntries(customer: Customer, draft: OrderDraft | undefined): Partial<CheckoutState> {
  if (isChosen(customer)) {
    return {
      address: customer.address ?? '',
      gstin: customer.gstin ?? '',
      typedName: customer.name,
      searchText: '',
    };
  }
  const known = customer.mobile
    ? {
        searchMode: 'mobile' as const,
        searchText: customer.mobile,
        typedName: customer.name === GUEST_CUSTOMER.name ? '' : customer.name,
      }
    : { searchText: '', typedName: '' };
  return {
    ...known,
    address: draft?.address || customer.address || '',
    gstin: customer.gstin ?? '',
  };
}

/** Another person, not the same one under the number that the back office has for them. */
const isSomebodyElse = (before: Customer, now: Customer): boolean =>
  isChosen(before)
    ? before.id !== now.id
    : isKnownHere(before) && lastTen(before.mobile) !== lastTen(now.mobile);

/** What was typed before the customer was found is newer than their record. */
function typedBefore(state: CheckoutState, field: 'address' | 'gstin'): Partial<CheckoutState> {
  const isOwn = state[field].trim() !== '' && state[field] !== (state.seen.customer[field] ?? '');
  return isOwn ? { [field]: state[field] } : {};
}

/** What the next customer brings along. A place that was found before anybody was known is theirs. */
function entriesOfNext(
  state: CheckoutState,
  customer: Customer,
  draft: OrderDraft | undefined,
): Partial<CheckoutState> {
  const theirs = customerEntries(customer, draft);
  return isSomebodyElse(state.seen.customer, customer)
    ? { ...theirs, ...NO_PLACE }
    : { ...theirs, ...typedBefore(state, 'address'), ...typedBefore(state, 'gstin') };
}

/** A paper slip fills the checkout of its bill, once. */
function draftEntries(draft: OrderDraft, customer: Customer, today: string): Partial<CheckoutState> {
  const schedule: Partial<CheckoutState> =
    draft.date > today
      ? draft.date === shiftDay(today, 1)
        ? { schedule: 'tomorrow', customTime: draft.time || '17:00' }
        : { schedule: 'custom', customDate: draft.date, customTime: draft.time || '17:00' }
      : draft.date === today && draft.time
        ? { schedule: 'custom', customDate: draft.date, customTime: draft.time }
        : { schedule: 'now' };
  return {
    ...schedule,
    documentType: draft.orderType,
    ...(draft.orderType === 'delivery' && draft.address ? { address: draft.address } : {}),
    ...(!isChosen(customer) && draft.mobile
      ? { searchMode: 'mobile', searchText: draft.mobile, ...(draft.name ? { typedName: draft.name } : {}) }
      : {}),
    reminderDays: draft.reminderDays ?? 2,
    advance: draft.advance ? String(draft.advance) : '',
    advanceMode: draft.advanceMode,
    ...(draft.notes ? { note: draft.notes } : {}),
  };
}

/** Follows what the counter shows: the sheet opened or closed, another bill, another customer. */
function follow(
  state: CheckoutState,
  { visible, bill, today }: Extract<CheckoutAction, { type: 'shown' }>,
): CheckoutState {
  const { seen } = state;
  const billKey = billKeyOf(bill);
  const otherBill = billKey !== seen.billKey;
  const opened = visible && !seen.visible;
  const otherCustomer = customerKeyOf(bill.customer) !== customerKeyOf(seen.customer);
  // Whoever was recalled by a number leaves while another one is being typed.
  const isRetyped = !otherBill && isKnownHere(seen.customer) && !bill.customer.mobile;
  const draft = bill.order_draft;
  const prefill = visible && draft !== undefined && seen.prefilledKey !== billKey;
  // What was typed as a walk-in's GST number does not outlive the open sheet.
  const isLeftOver = opened && !isChosen(bill.customer);
  const next: CheckoutState = {
    ...state,
    ...(otherBill ? { ...FRESH_ENTRIES, note: draft?.notes ?? '' } : {}),
    ...(otherBill && state.method === 'udhaar'
      ? { method: methodFor(state.documentType, START.method) }
      : {}),
    ...(opened || otherBill ? { ...discountOf(bill), noteOpen: false } : {}),
    ...(isLeftOver ? { gstin: bill.customer.gstin ?? '' } : {}),
    ...(otherBill ? customerEntries(bill.customer, draft) : {}),
    ...(otherCustomer && !otherBill ? entriesOfNext(state, bill.customer, draft) : {}),
    ...(otherBill || otherCustomer ? { dues: null } : {}),
    ...(isRetyped ? { searchText: state.searchText } : {}),
    ...(visible ? {} : { dues: null }),
    ...(prefill ? draftEntries(draft, bill.customer, today) : {}),
    seen: {
      visible,
      billKey,
      customer: bill.customer,
      prefilledKey: prefill ? billKey : seen.prefilledKey,
    },
  };
  return next.documentType === state.documentType
    ? next
    : { ...next, method: methodFor(next.documentType, next.method) };
}

/** An order is by default paid on delivery, a counter bill at once. */
function methodFor(type: DocumentType, method: PaymentMethod): PaymentMethod {
  if (isOrderType(type)) return method === 'cash' ? 'cod' : method;
  return method === 'cod' ? 'cash' : method;
}

/** Why an order cannot be paid on delivery; empty when it can. */
export function codBlock(state: CheckoutState): string {
  if (!isOrderType(state.documentType)) return '';
  if (state.gift && needsAddress(state.documentType)) {
    return 'Gift order — sender abhi pay karega, receiver se COD nahi.';
  }
  return isCourier(state) ? 'Courier order prepaid hai — COD nahi.' : '';
}

/** The request for the customer's place, as long as the sale is for whoever was asked. */
export function locationRequestOf(state: CheckoutState): LocationRequest | null {
  const { locationRequest: request } = state;
  return request && lastTen(buyerOf(state, state.seen).mobile) === lastTen(request.phone) ? request : null;
}

/** With another number than the one that was asked, the place that it sent is somebody else's door. */
function withoutOthersPlace(state: CheckoutState): CheckoutState {
  const isOther = buyerOf(state, state.seen).mobile !== '' && !locationRequestOf(state);
  if (!state.locationRequest || !isOther) return state;
  return { ...state, locationRequest: null, pin: state.pin?.tag === 'WhatsApp' ? null : state.pin };
}

/** Rules that nobody answered for say nothing: what was a parcel may still be one. */
const isKnownAnew = (before: CheckoutState, now: CheckoutState): boolean =>
  (now.rules !== null && now.rules !== before.rules) ||
  now.gift !== before.gift ||
  now.documentType !== before.documentType ||
  now.seen.billKey !== before.seen.billKey;

/** Once nothing stands against it, an order is paid on delivery again: it would be booked as paid, and nobody has. */
function withCodAsAllowed(before: CheckoutState, now: CheckoutState): CheckoutState {
  if (codBlock(now)) return now.method === 'cod' ? { ...now, method: 'cash', isCodHeld: true } : now;
  if (!now.isCodHeld || now.received || !isKnownAnew(before, now)) return now;
  return { ...now, method: methodFor(now.documentType, now.method), isCodHeld: false };
}

export const checkoutReducer = (state: CheckoutState, action: CheckoutAction): CheckoutState =>
  withCodAsAllowed(state, withoutOthersPlace(reduce(state, action)));

const isWanted = ({ wantedFor }: { wantedFor?: CheckoutState['seen'] }, { seen }: CheckoutState): boolean =>
  !wantedFor || (wantedFor.billKey === seen.billKey && !isSomebodyElse(wantedFor.customer, seen.customer));

function reduce(state: CheckoutState, action: CheckoutAction): CheckoutState {
  switch (action.type) {
    case 'shown':
      return follow(state, action);
    case 'typed':
      return { ...state, [action.field]: action.value };
    case 'documentChosen': {
      const { documentType } = action;
      if (documentType === state.documentType) return state;
      const method =
        isOrderType(documentType) === isOrderType(state.documentType)
          ? state.method
          : methodFor(documentType, state.method);
      const rules = needsAddress(documentType) ? state.rules : null;
      return { ...state, documentType, method, rules, schedule: 'now', slot: '' };
    }
    case 'methodChosen':
      return { ...state, method: action.method, isCodHeld: false, received: '' };
    case 'searchModeChosen': {
      const { customer } = state.seen;
      const { searchMode } = action;
      if (!isKnownHere(customer)) {
        // Whoever was not found by name is new, and their number comes next. With a number its name goes too.
        const isNumberNext = state.searchMode === 'name' && searchMode === 'mobile';
        return { ...state, searchMode, searchText: '', typedName: isNumberNext ? state.typedName : '' };
      }
      return { ...state, searchMode, searchText: searchMode === 'mobile' ? customer.mobile : '' };
    }
    case 'searchTyped': {
      // With the last digit the name's box goes as well: what nobody sees is not sent.
      const isNobody = !action.text && !isKnownHere(state.seen.customer);
      return { ...state, searchText: action.text, ...(isNobody && { typedName: '' }) };
    }
    case 'discountModeChosen':
      return { ...state, discountMode: action.mode };
    case 'upiTyped':
      return { ...state, upiReceived: action.amount, received: action.amount };
    case 'splitAdded': {
      const left = Math.max(0, action.toCollect - splitSum(state.splitRows));
      const row: SplitRow = {
        id: newReference('split'),
        label: action.bank?.bank_name ?? 'Cash',
        bankId: action.bank?.id ?? null,
        amount: String(roundPaise(left)),
      };
      return { ...state, splitRows: [...state.splitRows, row] };
    }
    case 'splitTyped':
      return {
        ...state,
        splitRows: state.splitRows.map((row) =>
          row.id === action.id ? { ...row, amount: action.amount } : row,
        ),
      };
    case 'splitRemoved':
      return { ...state, splitRows: state.splitRows.filter(({ id }) => id !== action.id) };
    case 'duesLoaded':
      return { ...state, dues: action.dues };
    case 'customerRecalled':
      return { ...state, ...entriesOfNext(state, action.customer, action.draft) };
    case 'saveStarted':
      return { ...state, saving: true, isStopped: false, failure: null, placeFault: '' };
    case 'saveStopped':
      return { ...state, isStopped: true, failure: null, placeFault: '' };
    case 'saveFailed':
      return { ...state, saving: false, rateNote: '', failure: { reason: action.reason, sale: action.sale } };
    case 'ratesChanged':
      return {
        ...state,
        saving: false,
        rateNote: 'Rate badal gaya tha — total update ho gaya. Dobara Save dabaiye.',
      };
    case 'saved':
      return { ...state, saving: false, rateNote: '', locationRequest: null };
    default:
      return isWanted(action, state) ? { ...state, ...reducePlace(state, action) } : state;
  }
}
