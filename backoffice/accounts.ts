import type { Allocation } from './books.ts';
import type { CustomerRow } from './customers.ts';
import { Refusal } from './refusal.ts';
import type { Bill, Shop } from './shop.ts';

/** Money that a customer paid without buying anything. */
export type Receipt = {
  id: number;
  at: number;
  customerId: number;
  amount: number;
  /** What they need not pay any more. */
  discount: number;
  mode: string;
  account: number;
  note: string;
  ref_no: string;
  /** The bills that it is for; what is for none settles the oldest first. */
  allocations: Allocation[];
  /** The number of the order that it is for. */
  order?: string;
};

/** What a receipt takes off a customer's dues. */
export const settledBy = ({ amount, discount }: Receipt): number => amount + discount;

/** Goods that came back on a bill: for cash, or for less to pay. */
export type SaleReturn = {
  id: number;
  at: number;
  billId: number;
  customerId: number;
  mode: 'Cash' | 'Credit';
  total: number;
  /** What of that nobody had paid yet. */
  unpaid: number;
  /** By the place of its line on the bill, in kilograms or pieces. */
  lines: { bill_item_id: number; qty: number }[];
};

export const lastTen = (mobile = ''): string => mobile.replace(/\D/g, '').slice(-10);

/** The newest first; a sale that has waited on a phone stands where it was made. */
export const allBills = (shop: Shop): Bill[] =>
  [...shop.bills.toReversed(), ...shop.earlierBills].sort((one, other) => other.at - one.at);

export type Sale = Pick<Bill, 'at' | 'fields'>;

/** All bills, and as bills below 0 what came back on them: it lowers the sales of the day on which it came. */
export function allSales(shop: Shop): Sale[] {
  const bills = allBills(shop);
  const back = shop.returns.map(({ at, billId, mode, total }) => {
    const source = bills.find(({ id }) => id === billId)?.fields.source ?? '';
    const way = mode === 'Cash' ? 'pay_cash' : 'pay_credit';
    return { at, fields: { source, total_amount: String(-total), [way]: String(-total) } };
  });
  return [...bills, ...back];
}

export const isOf =
  ({ mobile }: CustomerRow) =>
  ({ fields }: Bill): boolean =>
    lastTen(fields.cust_mobile) === mobile;

export const sumOf = <T>(list: readonly T[], amountOf: (one: T) => number): number =>
  list.reduce((sum, one) => sum + amountOf(one), 0);

/** What a bill puts on its customer's account. */
export const creditOn = ({ fields }: Bill): number => Number(fields.pay_credit ?? 0);

export function customerWith(shop: Shop, id: unknown): CustomerRow {
  const customer = shop.customers.find((one) => one.id === Number(id));
  if (!customer) throw new Refusal('Customer not found.', 404);
  return customer;
}

/** What was open this morning, with all that the customer has bought, paid and brought back since. */
export function withBalance(shop: Shop, customer: CustomerRow): CustomerRow {
  const since =
    sumOf(
      shop.bills.filter(isOf(customer)),
      (bill) => creditOn(bill) - Number(bill.fields.prev_due_paid ?? 0),
    ) -
    sumOf(shop.receipts, (one) => (one.customerId === customer.id ? settledBy(one) : 0)) -
    sumOf(shop.returns, (one) => (one.customerId === customer.id && one.mode === 'Credit' ? one.total : 0));
  return since ? { ...customer, credit_balance: customer.credit_balance + since } : customer;
}

/** What came back of a bill before anybody had paid for it. */
export const cameBackUnpaid = (shop: Shop, bill: Bill): number =>
  sumOf(shop.returns, ({ billId, unpaid }) => (billId === bill.id ? unpaid : 0));

/**
 * What is still to be paid on each bill of a customer. Goods that came back and money that is meant for it count
 * on their own bill; whatever else came in since settles the oldest first.
 */
export function openBills(shop: Shop, customer: CustomerRow): Map<Bill, number> {
  const left = new Map<Bill, number>();
  const meant = shop.receipts.flatMap(({ allocations }) => allocations);
  for (const bill of allBills(shop).toReversed()) {
    if (!creditOn(bill) || !isOf(customer)(bill)) continue;
    const back = sumOf(shop.returns, (one) =>
      one.billId === bill.id && one.mode === 'Credit' ? one.total : 0,
    );
    const paid = sumOf(meant, (one) => (one.bill_id === bill.id ? one.amount : 0));
    left.set(bill, Math.max(0, creditOn(bill) - back - paid));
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

export const buyerOf = (shop: Shop, { fields }: Bill): CustomerRow | undefined =>
  shop.customers.find(({ mobile }) => mobile === lastTen(fields.cust_mobile));

/** What is still to be paid on one bill. */
export function openOn(shop: Shop, bill: Bill): number {
  const buyer = creditOn(bill) ? buyerOf(shop, bill) : undefined;
  return buyer ? (openBills(shop, buyer).get(bill) ?? 0) : creditOn(bill);
}
