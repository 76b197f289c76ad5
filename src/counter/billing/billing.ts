import { listenerSet } from '../../foundation/turns/listenerSet';
import { num } from '../../foundation/texts/numbers';
import { offlineBillingStorage } from '../../foundation/offline/billingStorage';
import { mayGoOn } from '../../foundation/offline/mayGoOn';
import { type HowToReplay, replayBills } from '../../foundation/offline/sync';
import { newReference } from '../../foundation/texts/reference';
import {
  isNetworkError,
  isRefusal,
  isSignedOutRefusal,
  messageOf,
  reasonOf,
  UnreadableError,
} from '../../foundation/requests/failures';
import { netStatus } from '../../foundation/requests/netStatus';
import { type FormFields, salesPost } from '../../foundation/requests/transport';
import type { Id } from '../../foundation/records/ids';
import type { BillPrint, BillSaveInput, CartLine, OfflineBill } from '../../foundation/records/saleRecords';
import { getToken } from '../../foundation/session/token';
import { singleFlight } from '../../foundation/turns/singleFlight';
import { whileWaited } from '../../foundation/turns/whileWaited';
import { textOf } from '../../foundation/texts/text';
import { bookDues, noteSale } from '../../customers/dues';
import { duesOfBill } from '../../customers/waitingDues';
import { currentId, noteBooked, noteNewId } from './bookedBills';
import { saleReference } from './saleReference';
import { clock } from '../../platform/clock';

/** One line as the back office takes it, for bills and orders alike. */
export type WireCartLine = {
  quality_id: Id;
  grams: number;
  amount: number;
  product: string;
  quality_name: string;
  pack_id: string;
  qty: number;
  /** 1 where the amount does not follow from the back office's own rate. */
  rate_override: 0 | 1;
};

export type SavedBill = {
  /** Below 0 while the bill waits on the phone. */
  bill_id: number;
  bill_no: string;
  is_offline?: boolean;
};

/** In the message of a refusal: the back office's rates are not those of the bill. */
export const STALE_RATES_RE = /STALE_RATES/;

export const cartLineToWire = (line: CartLine): WireCartLine => ({
  quality_id: line.quality_id,
  grams: line.grams,
  amount: line.amount,
  product: line.product_name,
  quality_name: line.quality_name,
  pack_id: String(line.pack_id ?? ''),
  qty: line.qty || 1,
  rate_override: (line.rate_override ?? 0) > 0 || line.mix_id ? 1 : 0,
});

/** Takes what came to a bank while the shop's accounts were not known. */
const MAIN_ACCOUNT = 2;

/** A bill sold offline was paid at the rates of its day, so a replay has them accepted as they are. */
const formOf = (bill: BillSaveInput, isReplay: boolean): FormFields => ({
  cart: JSON.stringify(
    bill.cart.map((line) => ({ ...cartLineToWire(line), ...(isReplay && { rate_override: 1 }) })),
  ),
  cust_mobile: bill.customerMobile || '',
  cust_name: bill.customerName || 'Guest',
  delivery_address: bill.deliveryAddress || '',
  pay_cash: bill.payCash,
  pay_upi: bill.payUpi,
  pay_credit: bill.payCredit,
  subtotal: bill.subtotal,
  bill_discount: bill.billDiscount,
  packaging: bill.packaging || 0,
  total_amount: bill.totalAmount,
  notes: bill.notes || '',
  cust_gstin: bill.gstin || '',
  gst_type: bill.gstType,
  doc_type: bill.docType,
  bank_account_id: bill.bankAccountId || MAIN_ACCOUNT,
  prev_due_paid: bill.prevDuePaid || 0,
  prev_due_mode: bill.prevDueMode || 'Cash',
  prev_due_upi: bill.prevDueUpi || 0,
  ...(bill.editBillId && { edit_bill_id: bill.editBillId }),
  ...(isReplay && { offline_replay: '1' }),
});

/** What the customer owed from earlier moves by itself and makes no other sale. */
const NO_EARLIER_DUES = { prevDuePaid: 0, prevDueMode: 'Cash', prevDueUpi: 0 };

export const referenceOf = (bill: BillSaveInput): string =>
  bill.clientRef || saleReference('kvr', bill.cart, formOf({ ...bill, ...NO_EARLIER_DUES }, false));

const buyerOf = (bill: BillSaveInput) => ({
  name: bill.customerName || 'Guest',
  mobile: bill.customerMobile ?? '',
  gstin: bill.gstin,
  address: bill.deliveryAddress,
});

/** Sends a bill, and notes what comes of it. */
async function book(
  input: BillSaveInput & Partial<Pick<OfflineBill, 'createdAt'>>,
  clientRef: string,
  isReplay: boolean,
): Promise<SavedBill> {
  const reply = await salesPost<{ bill_id?: unknown; bill_no?: unknown } | null>('kq_save_bill', {
    client_ref: clientRef,
    ...formOf(input, isReplay),
  });
  const rupees = duesOfBill(input);
  if (isReplay) await bookDues({ mobile: input.customerMobile ?? '', rupees }, clientRef);
  else await noteSale(buyerOf(input), { rupees, reference: clientRef });
  const saved = { bill_id: num(reply?.bill_id), bill_no: textOf(reply?.bill_no) };
  const at = input.createdAt ?? new Date(clock.now()).toISOString();
  noteBooked({ id: saved.bill_id, no: saved.bill_no, at, bill: input });
  return saved;
}

type HowToSave = {
  /** It comes from the phone's queue, and is never queued again. */
  concludedOffline?: boolean;
  /** Somebody serves the next customer: the bill waits on the phone from then on, and still hears its answer. */
  left?: Promise<void>;
};

/**
 * Books a counter bill. Without a connection or a proper answer it waits on the phone and the sale goes on; a refusal
 * is thrown.
 */
export async function saveBill(
  input: BillSaveInput & Partial<Pick<OfflineBill, 'createdAt'>>,
  { concludedOffline = false, left }: HowToSave = {},
): Promise<SavedBill> {
  const clientRef = referenceOf(input);
  let reason: string | undefined;
  let late: Promise<SavedBill> | undefined;
  if (concludedOffline || netStatus.isOnline()) {
    try {
      const answer = book(input, clientRef, concludedOffline);
      const heard = await whileWaited(answer, left);
      if (heard) return heard.is;
      late = answer;
    } catch (error) {
      if (concludedOffline || isRefusal(error)) throw error;
      console.warn('[sales] saveBill network failure — saving to local offline queue:', messageOf(error));
      if (isNetworkError(error)) netStatus.markOffline();
      else reason = reasonOf(error);
    }
  }
  const queue = offlineBillingStorage.enqueueOfflineBill({ ...input, clientRef }, reason);
  // A phone that can keep nothing has to wait for the answer after all.
  const queued = await (late ? queue.catch(() => null) : queue);
  if (!queued) return late!;
  if (late) void hearLate(queued.bill_id, clientRef, late);
  await noteSale(buyerOf(input));
  return queued;
}

/** Bills that wait here for the answer to their first try: a second one would meet it there. */
const onTheirWay = new Set<string>();

/** A bill that nobody waited for has its answer. What was refused or not answered is sent as all that waits. */
async function hearLate(tempId: number, reference: string, answer: Promise<SavedBill>): Promise<void> {
  onTheirWay.add(reference);
  const saved = await answer.catch((error: unknown) => (isRefusal(error) ? null : undefined));
  if (saved?.bill_id) {
    await settle(tempId, saved.bill_id).catch(() => {});
    onBillsBooked.tell();
  }
  onTheirWay.delete(reference);
  if (saved !== undefined) void flushOfflineBills();
}

/** A replay has booked bills that waited here: lists show them under other numbers now. */
export const onBillsBooked = listenerSet<[]>();

/** The back office will not book a bill as it waits here. */
export const onBillRefused = listenerSet<[bill: OfflineBill, reason: string]>();

/** A queued bill is booked, so it leaves the queue. Its prints go first: a killed app finds the bill again, never them. */
async function settle(tempId: number, billId: number): Promise<void> {
  noteNewId(tempId, billId);
  await offlineBillingStorage.moveOfflinePrints(tempId, billId);
  await offlineBillingStorage.removeOfflineBill(tempId);
}

/** The queued bills without those that repeat an earlier one. */
async function billsToSend(): Promise<OfflineBill[]> {
  const byReference = new Map<string, OfflineBill>();
  for (const bill of await offlineBillingStorage.getOfflineBills()) {
    const reference = referenceOf(bill);
    if (onTheirWay.has(reference)) continue;
    const first = byReference.get(reference);
    if (!first) byReference.set(reference, bill);
    else if (first.tempId !== bill.tempId) await settle(bill.tempId, first.tempId).catch(() => {});
  }
  return [...byReference.values()];
}

/** Keeps with a bill what the back office has said to it; silence and an ended sign-in say nothing of the bill. */
async function noteFailure(bill: OfflineBill, error: unknown): Promise<boolean> {
  const { tempId } = bill;
  if (isNetworkError(error) || isSignedOutRefusal(error)) return false;
  const status = isRefusal(error) ? 'refused' : 'pending';
  const lastError = reasonOf(error);
  await offlineBillingStorage.noteOfflineBill(tempId, { status, lastError });
  if (status === 'refused') onBillRefused.tell(bill, lastError);
  return true;
}

/**
 * Sends the bills that wait on the phone, oldest first, and then the waiting prints. A refused bill
 * stays, with the reason; a lost connection ends the replay.
 */
export const flushOfflineBills = singleFlight(
  async ({ refusedToo = true }: HowToReplay = {}): Promise<{ synced: number; failed: number }> => {
    const done = { synced: 0, failed: 0 };
    if (!(await getToken())) return done;
    for (const bill of await billsToSend()) {
      if (bill.status === 'refused' && !refusedToo) continue;
      try {
        const { bill_id: billId } = await saveBill(bill, { concludedOffline: true });
        if (billId <= 0) throw new UnreadableError('no bill number');
        await settle(bill.tempId, billId);
        done.synced++;
      } catch (error) {
        if (await noteFailure(bill, error)) done.failed++;
        if (!(await mayGoOn(error))) break;
      }
    }
    if (done.synced) onBillsBooked.tell();
    await flushOfflinePrints();
    return done;
  },
);

/** Nobody there has heard of it: it was refused, or a gateway says that it cannot reach the back office. */
const hasSurelyNotPrinted = (error: unknown): boolean =>
  isRefusal(error) || (error instanceof UnreadableError && [502, 503].includes(error.status));

/** Has a booked bill printed by the back office, or by the shop's computer directly. Throws when it must be asked for again. */
async function sendPrint({ billId, docType, payload, clientRef }: BillPrint): Promise<void> {
  try {
    await salesPost('kq_trigger_bill_print', {
      bill_id: billId,
      doc_type: docType,
      ...(clientRef && { client_ref: clientRef }),
    });
  } catch (error) {
    // After any other silence it may be at the printer already, and the shop's computer would print a second one.
    if (!hasSurelyNotPrinted(error)) throw error;
    console.warn(
      '[sales] kq_trigger_bill_print server call failed, attempting direct Firebase fallback:',
      error,
    );
    const isPushed = await offlineBillingStorage.pushDirectToFirebase({
      type: docType || 'cash',
      source: 'pos_app_direct',
      id: billId,
      timestamp: Math.floor(clock.now() / 1000),
      data: payload ?? { id: billId, doc_type: docType },
    });
    if (!isPushed) throw error;
  }
}

/**
 * Asks for a bill's printout; it never throws. What cannot be asked for now waits on the phone, and has
 * failed only when the phone cannot store it either.
 */
export async function triggerBillPrint(
  billId: number,
  docType: string,
  payload?: Record<string, unknown>,
): Promise<'sent' | 'waiting' | 'failed'> {
  const print = { billId: currentId(billId), docType, payload, clientRef: newReference('prt') };
  if (print.billId >= 0) {
    try {
      await sendPrint(print);
      return 'sent';
    } catch (error) {
      if (isNetworkError(error)) netStatus.markOffline();
    }
  }
  return (await offlineBillingStorage.enqueueOfflinePrint(print)) ? 'waiting' : 'failed';
}

/** Sends the waiting prints of booked bills in their order. What does not arrive keeps its place. */
export const flushOfflinePrints = singleFlight(async (): Promise<{ printed: number; failed: number }> => {
  const done = { printed: 0, failed: 0 };
  for (const print of await offlineBillingStorage.getOfflinePrints()) {
    if (print.billId < 0) continue;
    try {
      await sendPrint(print);
      await offlineBillingStorage.removeOfflinePrint(print.tempId);
      done.printed++;
    } catch (error) {
      done.failed++;
      if (!(await mayGoOn(error))) break;
    }
  }
  return done;
});

replayBills(flushOfflineBills);
