import { tellFailure } from '../../foundation/alerts/alertStore';
import { offlineBillingStorage } from '../../foundation/offline/billingStorage';
import { outbox } from '../../foundation/offline/outbox';
import type { SaleResult } from '../../foundation/records/saleRecords';
import { askerIsHere } from '../../foundation/session/owner';
import { beforeSignOut } from '../../foundation/session/session';
import { keepNow } from '../../foundation/storage/unfinished';
import { rupees } from '../../foundation/texts/amounts';
import { onBillRefused, referenceOf, saveBill } from '../billing/billing';
import { keepSale } from '../billing/saleUnderWay';
import { orderReferenceOf, saveOrder } from '../billing/saveOrder';
import { counter } from '../cart/cartStore';
import { isOrderType } from './documentTypes';
import { billInput, billResult, orderInput, orderResult, type Sale } from './saleSave';

/** The sales of whoever is here that wait on the phone since this start, by their references. */
const waiting = new Map<string, Sale>();
beforeSignOut.add(() => waiting.clear());

/**
 * Books a sale, or queues it, also as soon as somebody has `left` for the next customer. Until its caller forgets it, a
 * killed app ends it at the next start.
 */
export const sendSale = (sale: Sale, print: boolean, left?: Promise<void>): Promise<SaleResult> =>
  (isOrderType(sale.state.documentType) ? sendOrder : sendBill)(sale, print, left);

async function sendOrder(sale: Sale, print: boolean, left?: Promise<void>): Promise<SaleResult> {
  const order = orderInput(sale);
  const isHere = askerIsHere();
  await keepSale({ order, print });
  const saved = await saveOrder(order, print, left);
  if (saved.queued && isHere()) waiting.set(orderReferenceOf(order), sale);
  return orderResult(sale, saved, print);
}

async function sendBill(sale: Sale, print: boolean, left?: Promise<void>): Promise<SaleResult> {
  const input = billInput(sale);
  const isHere = askerIsHere();
  const bill = { ...input, clientRef: referenceOf(input) };
  await keepSale({ bill, print });
  const saved = await saveBill(bill, { left });
  if (saved.is_offline && isHere()) waiting.set(bill.clientRef, sale);
  return billResult(sale, saved, print);
}

/** What the back office will not book stands open at the counter again, where it can be put right. */
function bringBack(reference: string, reason: string, takeOut: () => Promise<void>): void {
  const sale = waiting.get(reference);
  if (!sale) return;
  waiting.delete(reference);
  counter.reopenBill(sale.bill);
  // Killed in between, the phone would know of it nowhere.
  void keepNow().then(takeOut);
  const { name, money } = sale;
  tellFailure(
    `${name} · ${rupees(money.billTotal)} save nahi hua`,
    `${reason}\n\nBill counter pe phir khula hai.`,
  );
}

onBillRefused.add(({ clientRef = '', tempId }, reason) =>
  bringBack(clientRef, reason, () => offlineBillingStorage.removeOfflineBill(tempId)),
);
outbox.subscribe((event) => {
  if (event.type === 'refused') bringBack(event.job.id, event.error, () => outbox.discard(event.job.id));
});
