import { offlineBillingStorage } from '../foundation/offline/billingStorage';
import { outbox } from '../foundation/offline/outbox';
import type { DuesChange } from '../foundation/records/customerRecords';
import type { BillSaveInput } from '../foundation/records/saleRecords';
import { roundPaise } from '../foundation/texts/numbers';
import { customerKey } from './mergeCustomers';

/** A sale or payment that the back office may not know of yet. */
export type Waiting = { reference: string; rupees: number; isRefused?: boolean };

/** What a bill does to its customer's dues. */
export const duesOfBill = ({ payCredit, prevDuePaid = 0 }: BillSaveInput): number =>
  roundPaise(payCredit - prevDuePaid);

/** Whose dues something changes: a bill names its buyer by number alone. */
export const payerOf = ({ id = 0, mobile }: Omit<DuesChange, 'rupees'>) => ({ id, mobile });

/** All that waits here, by the id or number of whom it is for, in the order in which it will be sent. */
export async function waitingDues(): Promise<Map<string, Waiting[]>> {
  const [bills, jobs] = await Promise.all([offlineBillingStorage.getOfflineBills(), outbox.list()]);
  const waiting = new Map<string, Waiting[]>();
  const add = (dues: DuesChange, reference: string, isRefused: boolean): void => {
    const key = customerKey(payerOf(dues));
    const one = { reference, rupees: dues.rupees, isRefused };
    if (key && dues.rupees) waiting.set(key, [...(waiting.get(key) ?? []), one]);
  };
  for (const bill of bills) {
    const dues = { mobile: bill.customerMobile ?? '', rupees: duesOfBill(bill) };
    add(dues, bill.clientRef ?? '', bill.status === 'refused');
  }
  for (const { id, dues, status } of jobs) if (dues) add(dues, id, status === 'failed');
  return waiting;
}
