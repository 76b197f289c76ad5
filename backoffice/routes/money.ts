import { sumOf } from '../accounts.ts';
import {
  accountForPayment,
  type Allocation,
  bankBalances,
  CASH_ACCOUNT_ID,
  cashbook,
  moneySummary,
  nameOfAccount,
  owedToSupplier,
  requireAccount,
} from '../books.ts';
import { Refusal, requirePermission } from '../refusal.ts';
import type { Fields, Paths } from '../server.ts';
import { serverTime } from '../time.ts';

/** Returns a filter for rows of the requested days that contain the search text. */
export function rowFilter<Row extends { created_at: string }>(
  { from = '', to = '9999', q = '' }: Fields,
  textOf: (row: Row) => string,
): (row: Row) => boolean {
  return (row) => {
    const day = row.created_at.slice(0, 10);
    return day >= from && day <= to && textOf(row).toLowerCase().includes(q.trim().toLowerCase());
  };
}

export function parseAmounts(entered: Record<string, unknown>): { amount: number; discount: number } {
  const [amount, discount] = [Number(entered.amount ?? 0), Number(entered.discount ?? 0)];
  if (!(amount >= 0 && discount >= 0 && amount + discount > 0)) throw new Refusal('Enter an amount above 0.');
  return { amount, discount };
}

/** Checks how a payment is divided among bills. `open` is the unpaid amount of each bill, by id. */
export function parseAllocations(
  entered: Record<string, unknown>,
  budget: number,
  open: Map<number, number>,
): Allocation[] {
  const allocations = (entered.allocations ?? []) as Allocation[];
  for (const { bill_id, amount } of allocations)
    if (amount > (open.get(bill_id) ?? 0) + 0.01) throw new Refusal('A bill has less to be paid than that.');
  if (sumOf(allocations, ({ amount }) => amount) > budget + 0.011)
    throw new Refusal('The bills get more than was paid.');
  return allocations;
}

export const moneyPaths: Paths = {
  'GET /purchases/expenses': (call) => {
    requirePermission('page_expenses', call);
    const { expenses: all, categories } = call.shop.books;
    const expenses = all
      .map(({ at, ...row }) => ({
        ...row,
        voucher_no: `EXP-${row.id}`,
        expense_category_name: categories.find(({ id }) => id === row.category_id)?.name ?? null,
        paid_via_id: row.paid_via,
        paid_via_name: nameOfAccount(row.paid_via),
        items: [],
        created_at: serverTime(at),
      }))
      .filter(rowFilter(call.fields, (row) => `${row.note} ${row.expense_category_name ?? ''}`))
      .toReversed();
    return {
      expenses,
      expense_categories: categories,
      summary: { count: expenses.length, total_amount: sumOf(expenses, ({ amount }) => amount) },
    };
  },
  'POST /purchases/expenses/save': (call) => {
    requirePermission('page_expenses', call);
    const { shop, body } = call;
    const id = ++shop.lastVoucher;
    const { amount } = parseAmounts({ amount: body.amount });
    shop.books.expenses.push({
      id,
      at: Date.now(),
      amount,
      category_id: body.category_id as number | null,
      paid_via: requireAccount(body.paid_via),
      note: String(body.note),
      ref_no: String(body.ref_no),
    });
    return { id, voucher_no: `EXP-${id}`, amount };
  },
  'POST /purchases/expenses/delete': (call) => {
    requirePermission('page_expenses', call);
    const { books } = call.shop;
    const left = books.expenses.filter(({ id }) => id !== Number(call.body.id));
    if (left.length === books.expenses.length) throw new Refusal('This expense is deleted already.');
    books.expenses = left;
  },
  'POST /purchases/expense-categories/save': (call) => {
    requirePermission('page_expenses', call);
    const { categories } = call.shop.books;
    const name = String(call.body.name);
    if (categories.some((one) => one.name.toLowerCase() === name.toLowerCase()))
      throw new Refusal(`There is a category ${name} already.`);
    const category = { id: categories.length + 1, name };
    categories.push(category);
    return category;
  },

  'GET /accounting/bank-accounts': ({ shop }) => bankBalances(shop),
  'GET /accounting/summary': (call) => {
    requirePermission('page_dashboard', call);
    return moneySummary(call.shop);
  },
  'GET /accounting/transactions': (call) => {
    requirePermission('page_dashboard', call);
    return { grouped: cashbook(call.shop, call.fields) };
  },
  'POST /accounting/transfer': (call) => {
    requirePermission('page_dashboard', call);
    const { shop, body } = call;
    const [from, to] = [requireAccount(body.from_acc), requireAccount(body.to_acc)];
    const { amount } = parseAmounts({ amount: body.amount });
    const held = from === CASH_ACCOUNT_ID ? moneySummary(shop).cash : Infinity;
    if (amount > held) throw new Refusal(`There is only ₹${held} in the drawer.`);
    const id = ++shop.lastVoucher;
    shop.books.transfers.push({ id, at: Date.now(), from, to, amount, note: String(body.note) });
  },

  'GET /purchases/payments': (call) => {
    requirePermission('page_purchases', call);
    const { shop, fields } = call;
    const payments = shop.books.payments
      .map(({ id, at, supplier_id, amount, via, account, note, ref_no, allocations }) => {
        const supplier = shop.suppliers.find((one) => one.id === supplier_id);
        return {
          id,
          voucher_no: `PAY-${id}`,
          supplier_name: supplier?.name,
          supplier_mobile: supplier?.mobile,
          amount,
          payment_mode: via,
          paid_via_name: account === CASH_ACCOUNT_ID ? null : nameOfAccount(account),
          bill_no: shop.purchases.find((one) => one.id === allocations[0]?.bill_id)?.voucher_no,
          note,
          ref_no,
          created_at: serverTime(at),
        };
      })
      .filter(rowFilter(fields, (one) => `${one.voucher_no} ${one.supplier_name}`))
      .sort((one, other) => (one.created_at < other.created_at ? 1 : -1));
    const total_amount = sumOf(payments, ({ amount }) => amount);
    return { payments, summary: { count: payments.length, total_amount } };
  },
  'GET /purchases/payments/init': (call) => {
    requirePermission('page_purchases', call);
    const { shop } = call;
    return {
      suppliers: shop.suppliers.map((supplier) => ({ ...supplier, balance: owedToSupplier(shop, supplier) })),
      next_no: `PAY-${shop.lastVoucher + 1}`,
      banks: bankBalances(shop),
    };
  },
  'GET /purchases/payments/supplier-bills/:id': (call) => {
    requirePermission('page_purchases', call);
    return call.shop.purchases
      .filter(({ supplier_id }) => supplier_id === Number(call.fields.id))
      .map(({ id, voucher_no, at, total_amount, paid_amount }) => ({
        id,
        bill_no: voucher_no,
        total_amount,
        balance: total_amount - paid_amount,
        created_at: serverTime(at),
      }))
      .toReversed();
  },
  'POST /purchases/payments/save': (call) => {
    requirePermission('page_purchases', call);
    const { shop, body } = call;
    const { amount, discount } = parseAmounts(body);
    const supplier_id = Number(body.supplier_id);
    const bills = shop.purchases.filter((one) => one.supplier_id === supplier_id);
    const open = new Map(bills.map(({ id, total_amount, paid_amount }) => [id, total_amount - paid_amount]));
    const allocations = parseAllocations(body, amount + discount, open);
    const id = ++shop.lastVoucher;
    shop.books.payments.push({
      id,
      at: Date.now(),
      supplier_id,
      amount,
      discount,
      via: String(body.via),
      account: accountForPayment(body.via, body.bank_account_id),
      note: String(body.note),
      ref_no: String(body.ref_no),
      allocations,
    });
    settle(bills, allocations, 1);
    return { id, voucher_no: `PAY-${id}` };
  },
  'POST /purchases/payments/delete': (call) => {
    requirePermission('page_purchases', call);
    const { books, purchases } = call.shop;
    const payment = books.payments.find(({ id }) => id === Number(call.body.id));
    if (!payment) throw new Refusal('This payment is deleted already.');
    books.payments = books.payments.filter((one) => one !== payment);
    settle(purchases, payment.allocations, -1);
  },
};

/** Adds a payment to the paid amounts of its bills, or subtracts it again. */
function settle(bills: { id: number; paid_amount: number }[], allocations: Allocation[], sign: 1 | -1): void {
  for (const { bill_id, amount } of allocations) {
    const bill = bills.find(({ id }) => id === bill_id);
    if (bill) bill.paid_amount += sign * amount;
  }
}
