import type { Allocation } from './books.ts';
import type { CustomerRow } from './customers.ts';
import { Refusal } from './refusal.ts';
import type { Bill, Shop } from './shop.ts';

/** A payment from a customer that is not for a new sale, for example to settle dues. */
export type Receipt = {
  id: number;
  at: number;
  customerId: number;
  amount: number;
  /** The part of the dues that the shop waived. */
  discount: number;
  mode: string;
  account: number;
  note: string;
  ref_no: string;
  /** The bills that this payment is for. Any part that is not allocated settles the oldest bills first. */
  allocations: Allocation[];
  /** The order's number, if this is an advance for an order or its refund. */
  order?: string;
};

/** By how much a receipt reduces the customer's dues. */
export const settledAmount = ({ amount, discount }: Receipt): number => amount + discount;

/** A sales return: refunded in cash, or credited against what the customer owes. */
export type SaleReturn = {
  id: number;
  at: number;
  billId: number;
  customerId: number;
  mode: 'Cash' | 'Credit';
  total: number;
  /** The part of `total` that the customer had not paid yet. */
  unpaid: number;
  /** `bill_item_id` is the line's position on the bill; `qty` is in kilograms or pieces. */
  lines: { bill_item_id: number; qty: number }[];
};

export const lastTenDigits = (mobile = ''): string => mobile.replace(/\D/g, '').slice(-10);

/** Finds a customer by mobile number. Those from abroad are stored with their country code. */
export function customerByMobile({ customers }: Shop, mobile?: string): CustomerRow | undefined {
  const digits = lastTenDigits(mobile);
  return digits ? customers.find((one) => lastTenDigits(one.mobile) === digits) : undefined;
}

/** Newest first by time of sale, so a bill that waited on a phone is not listed as new. */
export const allBills = (shop: Shop): Bill[] =>
  [...shop.bills.toReversed(), ...shop.earlierBills].sort((one, other) => other.at - one.at);

export type Sale = Pick<Bill, 'at' | 'fields'>;

/**
 * All bills, and each return as a sale with a negative total, so that it lowers the sales of the day of the return.
 */
export function allSales(shop: Shop): Sale[] {
  const bills = allBills(shop);
  const back = shop.returns.map(({ at, billId, mode, total }) => {
    const source = bills.find(({ id }) => id === billId)?.fields.source ?? '';
    const way = mode === 'Cash' ? 'pay_cash' : 'pay_credit';
    return { at, fields: { source, total_amount: String(-total), [way]: String(-total) } };
  });
  return [...bills, ...back];
}

export function isBillOf({ mobile }: CustomerRow): (bill: Bill) => boolean {
  // Numbers from abroad are stored with their country code, so compare only the last ten digits.
  const digits = lastTenDigits(mobile);
  return ({ fields }) => lastTenDigits(fields.cust_mobile) === digits;
}

export const sumOf = <T>(list: readonly T[], amountOf: (one: T) => number): number =>
  list.reduce((sum, one) => sum + amountOf(one), 0);

/** What a bill adds to its customer's dues: what was sold on credit, and what an advance in the account pays. */
export const billCredit = ({ fields, ahead = [] }: Bill): number =>
  Number(fields.pay_credit ?? 0) + sumOf(ahead, settledAmount);

export function requireCustomer(shop: Shop, id: unknown): CustomerRow {
  const customer = shop.customers.find((one) => one.id === Number(id));
  if (!customer) throw new Refusal('Customer not found.', 404);
  return customer;
}

/**
 * Returns the customer with the current balance: the opening balance, changed by all purchases, payments and
 * returns since.
 */
export function withBalance(shop: Shop, customer: CustomerRow): CustomerRow {
  const since =
    sumOf(
      shop.bills.filter(isBillOf(customer)),
      (bill) => billCredit(bill) - Number(bill.fields.prev_due_paid ?? 0),
    ) -
    sumOf(shop.receipts, (one) => (one.customerId === customer.id ? settledAmount(one) : 0)) -
    sumOf(shop.returns, (one) => (one.customerId === customer.id && one.mode === 'Credit' ? one.total : 0));
  return since ? { ...customer, credit_balance: customer.credit_balance + since } : customer;
}

/** The value of a bill's goods that came back before they were paid for. */
export const unpaidReturns = (shop: Shop, bill: Bill): number =>
  sumOf(shop.returns, ({ billId, unpaid }) => (billId === bill.id ? unpaid : 0));

/**
 * The unpaid amount of each of a customer's open bills. Returns and payments for a certain bill count against
 * that bill; everything else settles the oldest bills first.
 */
export function unpaidBills(shop: Shop, customer: CustomerRow): Map<Bill, number> {
  const left = new Map<Bill, number>();
  const meant = shop.receipts.flatMap(({ allocations }) => allocations);
  for (const bill of allBills(shop).toReversed()) {
    if (!billCredit(bill) || !isBillOf(customer)(bill)) continue;
    const back = sumOf(shop.returns, (one) =>
      one.billId === bill.id && one.mode === 'Credit' ? one.total : 0,
    );
    const paid = sumOf(meant, (one) => (one.bill_id === bill.id ? one.amount : 0));
    left.set(bill, Math.max(0, billCredit(bill) - back - paid));
  }
  let settled = sumOf([...left.values()], (credit) => credit) - withBalance(shop, customer).credit_balance;
  for (const [bill, credit] of left) {
    const paid = Math.min(credit, Math.max(0, settled));
    settled -= paid;
    if (credit > paid) left.set(bill, credit - paid);
    else left.delete(bill);
  }
  return left;
}

export const buyerOf = (shop: Shop, bill: Bill): CustomerRow | undefined =>
  shop.customers.find((customer) => isBillOf(customer)(bill));

export function unpaidOnBill(shop: Shop, bill: Bill): number {
  const buyer = billCredit(bill) ? buyerOf(shop, bill) : undefined;
  return buyer ? (unpaidBills(shop, buyer).get(bill) ?? 0) : billCredit(bill);
}
