import { allBills, allSales, type Sale, sumOf, withBalance } from '../accounts.ts';
import { moneySummary, owedToSupplier } from '../books.ts';
import { Refusal } from '../refusal.ts';
import type { Call, Paths } from '../server.ts';
import type { Shop } from '../shop.ts';
import { webOrders } from './reports.ts';
import { dayOf, serverTime, shiftDay } from '../time.ts';

const LOW_STOCK_KG = 5;
const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];
const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

/** All days from the first to the last, both included. */
function daysFrom(first: string, last: string): string[] {
  const days: string[] = [];
  for (let day = first; day <= last; day = shiftDay(day, 1)) days.push(day);
  return days;
}

const sum = (sales: Sale[], field: string): number =>
  sales.reduce((total, { fields }) => total + Number(fields[field] ?? 0), 0);

function trendOf(shop: Shop, range: string) {
  const today = dayOf();
  const firstOfMonth = `${today.slice(0, 8)}01`;
  const firstOfLast = `${shiftDay(firstOfMonth, -1).slice(0, 8)}01`;
  const monday = shiftDay(today, -((new Date(today).getUTCDay() + 6) % 7));
  const ranges: Record<string, { days: string[]; before: string; name: string }> = {
    this_week: { days: daysFrom(monday, today), before: shiftDay(monday, -7), name: 'last week' },
    this_month: { days: daysFrom(firstOfMonth, today), before: firstOfLast, name: 'last month' },
    last_month: {
      days: daysFrom(firstOfLast, shiftDay(firstOfMonth, -1)),
      before: `${shiftDay(firstOfLast, -1).slice(0, 8)}01`,
      name: 'the month before',
    },
  };
  const chosen = ranges[range];
  if (!chosen) throw new Refusal(`Unknown range ${range}`);

  const { days, before, name } = chosen;
  const sales = new Map<string, number>();
  for (const { at, fields } of allSales(shop)) {
    const day = dayOf(at);
    sales.set(day, (sales.get(day) ?? 0) + Number(fields.total_amount));
  }
  const data = days.map((day) => sales.get(day) ?? 0);
  const totalSale = data.reduce((total, one) => total + one, 0);
  // If the month before is shorter than this one, there are fewer of these days.
  const daysBefore = daysFrom(before, shiftDay(days[0]!, -1)).slice(0, days.length);
  const earlier = daysBefore.reduce((total, day) => total + (sales.get(day) ?? 0), 0);
  const growthPct = earlier ? Math.round((totalSale / earlier - 1) * 100) : 0;
  return {
    range,
    totalSale,
    growthPct,
    growthText: `${growthPct < 0 ? '' : '+'}${growthPct}% vs ${name}`,
    data,
    labels: days.map((day) =>
      range === 'this_week'
        ? WEEKDAYS[new Date(day).getUTCDay()]
        : `${Number(day.slice(8))} ${MONTHS[Number(day.slice(5, 7)) - 1]}`,
    ),
  };
}

/** Grades sold by weight that are low in stock, lowest first. */
const lowStock = (shop: Shop) =>
  shop.products
    .filter(({ unit }) => unit === 'Kg')
    .flatMap(({ name, grades }) =>
      grades.map(({ quality_name, stock }) => ({ product_name: name, quality_name, stock_kg: stock })),
    )
    .filter(({ stock_kg }) => stock_kg < LOW_STOCK_KG)
    .toSorted((one, other) => one.stock_kg - other.stock_kg);

function requireOwner({ staff }: Call): void {
  if (staff.role !== 'owner') throw new Refusal('Only the owner can see these figures.', 403);
}

export const dashboard: Paths = {
  'GET /dashboard/stats': (call) => {
    requireOwner(call);
    const { shop } = call;
    const today = dayOf();
    const bills = allBills(shop);
    const sales = allSales(shop);
    const on = (day: string): Sale[] => sales.filter(({ at }) => dayOf(at) === day);
    const money = moneySummary(shop);
    const todays = on(today);
    const [cash, upi] = [sum(todays, 'pay_cash'), sum(todays, 'pay_upi')];
    const owed = shop.customers
      .map((customer) => withBalance(shop, customer).credit_balance)
      .filter((balance) => balance > 0);
    const bought = shop.purchases.filter(({ at }) => dayOf(at) === today);
    const payable = shop.suppliers.map((one) => owedToSupplier(shop, one)).filter((balance) => balance > 0);
    const isThisMonth = ({ at }: Sale): boolean => dayOf(at).startsWith(today.slice(0, 7));
    return {
      todaySales: sum(todays, 'total_amount'),
      yesterdaySales: sum(on(shiftDay(today, -1)), 'total_amount'),
      billsTodayCount: bills.filter(({ at }) => dayOf(at) === today).length,
      purchasesToday: { total: sumOf(bought, ({ total_amount }) => total_amount), count: bought.length },
      expensesToday: sumOf(shop.books.expenses, ({ at, amount }) => (dayOf(at) === today ? amount : 0)),
      cashBank: {
        totalLiquid: money.cash + money.bank,
        cashInHand: money.cash,
        totalBankBalance: money.bank,
      },
      receivable: {
        total: owed.reduce((total, balance) => total + balance, 0),
        partiesCount: owed.length,
      },
      payable: { total: sumOf(payable, (due) => due), suppliersCount: payable.length },
      todayCash: cash,
      todayUpi: upi,
      todayUdhar: sum(todays, 'pay_credit'),
      ordersToday: { count: webOrders(shop, { first: today, last: today }).length },
      unread_whatsapp: shop.inbox.chats.filter((chat) => chat.unread_count > 0).length,
      lowStockItems: lowStock(shop),
      recentBills: bills.slice(0, 5).map(({ no, at, fields }) => ({
        bill_no: no,
        customer_name: fields.cust_name === 'Guest' ? '' : fields.cust_name,
        created_at: serverTime(at),
        total_amount: fields.total_amount,
      })),
      monthBillsCount: bills.filter(isThisMonth).length,
      monthSales: sum(sales.filter(isThisMonth), 'total_amount'),
      customersCount: shop.customers.length,
      graphData: trendOf(shop, 'this_month'),
    };
  },
  'GET /dashboard/trend': (call) => {
    requireOwner(call);
    return trendOf(call.shop, call.fields.range ?? '');
  },
};
