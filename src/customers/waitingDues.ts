import { offlineBillingStorage } from '../foundation/offline/billingStorage';
import { outbox } from '../foundation/offline/outbox';
import type { BillSaveInput } from '../foundation/records/saleRecords';
import { lastTen } from '../foundation/texts/mobile';
import { roundPaise } from '../foundation/texts/numbers';

/** A sale or payment that the back office may not know of yet. */
export type Waiting = { reference: string; rupees: number };

/** What a bill does to its customer's dues. */
export const duesOfBill = ({ payCredit, prevDuePaid = 0 }: BillSaveInput): number =>
  roundPaise(payCredit - prevDuePaid);

/** All that waits here, by the ten digits of whom it is for, in the order in which it will be sent. */
export async function waitingDues(): Promise<Map<string, Waiting[]>> {
  const [bills, jobs] = await Promise.all([offlineBillingStorage.getOfflineBills(), outbox.list()]);
  const waiting = new Map<string, Waiting[]>();
  const add = (mobile: string | undefined, one: Waiting): void => {
    const key = lastTen(mobile);
    if (key && one.rupees) waiting.set(key, [...(waiting.get(key) ?? []), one]);
  };
  for (const bill of bills)
    add(bill.customerMobile, { reference: bill.clientRef ?? '', rupees: duesOfBill(bill) });
  for (const { id, dues } of jobs) if (dues) add(dues.mobile, { reference: id, rupees: dues.rupees });
  return waiting;
}
