import { sumOf, withBalance } from './accounts.ts';
import { accountForPayment, owedToSupplier } from './books.ts';
import { changeGrade, findGrade, type Product } from './catalogue.ts';
import { allStockItems, type StockItem } from './factory.ts';
import { addStock, requireStockItem, stockByStore } from './factoryStock.ts';
import { bookEntryOf } from './productBook.ts';
import { Refusal } from './refusal.ts';
import type { Shop } from './shop.ts';
import { type PurchaseRow, requireSupplier, type SupplierRow } from './suppliers.ts';
import { dayOf } from './time.ts';

/**
 * Added to a supplier's id in the purchase form, which lists suppliers and customers together. Otherwise a supplier
 * and a customer could have the same id there.
 */
export const SUPPLIER_ID_OFFSET = 100_000;

type Row = Record<string, unknown>;

/** The packaging in which some goods are bought, and how much is in it. */
const PACKS: Record<string, [name: string, factor: number]> = {
  'Kaju (Cashews)': ['Tin', 11.34],
  'Badam (Almonds)': ['Carton', 22.68],
  'Pista Salted': ['Carton', 10],
  Sugar: ['Sack', 50],
  'Desi Ghee': ['Tin', 15],
};

export const packUnitsOf = (products: readonly Product[]) =>
  Object.entries(PACKS).map(([goods, [name, factor]]) => {
    const item = allStockItems(products).find(({ product_name }) => product_name === goods)!;
    return { product_id: item.product_id, name, factor };
  });

const costOf = (shop: Shop, { quality_id, avg_cost }: StockItem): number =>
  findGrade(shop.products, quality_id)?.grade.avg_cost ?? shop.rawCosts.get(quality_id) ?? avg_cost;

/** The suppliers and products to choose from when a purchase is entered. */
export function purchaseFormOptions(shop: Shop) {
  const products = Map.groupBy(allStockItems(shop.products), ({ product_id }) => product_id);
  const books = new Map(shop.products.map((product) => [product.id, product]));
  return {
    suppliers: [
      ...shop.suppliers.map(({ id, ...supplier }) => ({
        ...supplier,
        id: id + SUPPLIER_ID_OFFSET,
        is_supplier: 1,
        balance: owedToSupplier(shop, { id }),
      })),
      ...shop.customers.map((customer) => {
        const { id, name, mobile, gstin, credit_balance } = withBalance(shop, customer);
        return { id, name, mobile, gstin, is_supplier: 0, balance: -credit_balance };
      }),
    ],
    products: [...products].map(([id, items]) => {
      const [{ product_name, unit }] = items as [StockItem];
      const product = books.get(id);
      const { gst_percent = 5, hsn_code = '' } = product ? bookEntryOf(product) : {};
      return {
        id,
        name: product_name,
        unit,
        gst: gst_percent,
        hsn_code,
        qualities: items.map((item) => ({
          id: item.quality_id,
          name: item.quality_name || 'Regular',
          price: findGrade(shop.products, item.quality_id)?.grade.price_per_kg ?? 0,
          stock: stockByStore(shop, item.quality_id).shop,
          avg_cost: Math.round(costOf(shop, item) * 100) / 100,
        })),
      };
    }),
  };
}

/** Adds purchased goods to the shop's stock, or takes them out again, and updates their average cost. */
function moveStock(shop: Shop, lines: PurchaseRow['lines'], sign: 1 | -1): void {
  for (const { item, qty, sent } of lines) {
    const { quality_id } = item;
    const held = Math.max(0, stockByStore(shop, quality_id).shop);
    const before = costOf(shop, item);
    const after = held + sign * qty;
    const price = Number(sent?.price ?? item.avg_cost);
    const cost = after > 0 ? Math.max(0, (held * before + sign * qty * price) / after) : before;
    addStock(shop, 'shop', [{ quality_id, qty: sign * qty }]);
    const found = findGrade(shop.products, quality_id);
    if (found) changeGrade(shop, found, { avg_cost: cost });
    else shop.rawCosts.set(quality_id, cost);
  }
}

const round2 = (amount: number): number => Math.round(amount * 100) / 100;

/** An amount including GST. The rates of some bills include it already. */
const withGst = (amount: number, percent: unknown, { tax_mode }: Row): number =>
  tax_mode === 'with' ? amount : amount * (1 + Number(percent) / 100);

const isInGrams = (unit: unknown): boolean => /^(g|gms?|grams?)$/i.test(String(unit).trim());

const lineTotal = (bill: Row, { qty, price, unit, gst_pct, discount_amount }: Row): number => {
  const counted = Number(qty) * (isInGrams(unit) ? 0.001 : 1);
  return withGst(Math.max(0, counted * Number(price) - Number(discount_amount)), gst_pct, bill);
};

/** The supplier of a purchase. A customer who sells something to the shop is added as a supplier. */
function findOrAddSupplier(shop: Shop, partyId: number): SupplierRow {
  if (partyId > SUPPLIER_ID_OFFSET) return requireSupplier(shop, partyId - SUPPLIER_ID_OFFSET);
  const customer = shop.customers.find(({ id }) => id === partyId);
  if (!customer) throw new Refusal('Pick the supplier.');
  const { name, mobile, gstin = '' } = customer;
  return (
    shop.suppliers.find((one) => one.mobile === mobile) ??
    addSupplier(shop, { name, mobile, city: '', gst_no: gstin })
  );
}

export function addSupplier(shop: Shop, supplier: Omit<SupplierRow, 'id'>): SupplierRow {
  const row = { id: Math.max(...shop.suppliers.map(({ id }) => id)) + 1, ...supplier };
  shop.suppliers = [...shop.suppliers, row];
  return row;
}

/** The payment that was entered together with a bill, if any. Later payments do not count. */
const paymentWithBill = (shop: Shop, billId: number) =>
  shop.books.payments.find(({ withBill, allocations }) => withBill && allocations[0]?.bill_id === billId);

export const allocatedLater = (shop: Shop, { id, paid_amount }: PurchaseRow): number =>
  paid_amount - (paymentWithBill(shop, id)?.amount ?? 0);

/** Removes a bill from the books, and its goods from the stock. */
function unbook(shop: Shop, id: number): PurchaseRow {
  const place = shop.purchases.findIndex((one) => one.id === id);
  const bill = shop.purchases[place];
  if (!bill) throw new Refusal('This bill is deleted already.');
  shop.purchases.splice(place, 1);
  moveStock(shop, bill.lines, -1);
  return bill;
}

/**
 * Deletes a bill and the payment that was entered with it. Later payments for it become an
 * advance to the supplier.
 */
export function deletePurchase(shop: Shop, id: number): void {
  const paid = paymentWithBill(shop, id);
  unbook(shop, id);
  const { books } = shop;
  books.payments = books.payments
    .filter((one) => one !== paid)
    .map((one) => ({ ...one, allocations: one.allocations.filter(({ bill_id }) => bill_id !== id) }));
}

const NOON = 'T12:00:00+05:30';

/**
 * The time of a purchase, for which staff enter only the day. It is the first of these times that is on that day:
 * the purchase's former time, the current time, or noon.
 */
const boughtAt = (date: string, before?: PurchaseRow): number =>
  [before?.at ?? Date.now(), Date.now()].find((at) => dayOf(at) === date) ?? Date.parse(date + NOON);

/** Books a purchase as it was entered. If it has the id of an earlier purchase, it replaces that purchase. */
export function savePurchase(shop: Shop, { client_ref: _ref, items, ...entered }: Row): PurchaseRow {
  const { books } = shop;
  const supplier_id = findOrAddSupplier(shop, Number(entered.supplier_id)).id;
  const lines = (items as Row[]).map((sent) => ({
    item: requireStockItem(shop, Number(sent.quality_id)),
    qty: Number(sent.qty),
    sent: { ...sent, total: round2(lineTotal(entered, sent)) },
  }));
  const paidBefore = entered.id ? paymentWithBill(shop, Number(entered.id)) : undefined;
  const before = entered.id ? unbook(shop, Number(entered.id)) : undefined;
  const id = before?.id ?? Math.max(0, ...shop.purchases.map((one) => one.id)) + 1;
  const paidNow = Number(entered.received_amount);
  const charges = withGst(Number(entered.packaging_charges), entered.packaging_gst_pct, entered);
  const less = Number(entered.discount_amount) + Number(entered.tds_amount);
  const isTaken = (no: unknown): boolean => shop.purchases.some(({ voucher_no }) => voucher_no === no);
  const bill: PurchaseRow = {
    id,
    // Two phones may propose the same number.
    voucher_no: isTaken(entered.voucher_no) ? `PUR-${id}` : String(entered.voucher_no),
    supplier_id,
    supplier_invoice_no: String(entered.supplier_invoice_no ?? ''),
    at: boughtAt(String(entered.date), before),
    payment_mode: String(entered.payment_mode),
    paid_amount: (before?.paid_amount ?? 0) - (paidBefore?.amount ?? 0) + paidNow,
    total_amount: Math.round(sumOf(lines, ({ sent }) => lineTotal(entered, sent)) + charges - less),
    lines,
    more: { ...before?.more, ...entered },
  };
  moveStock(shop, lines, 1);
  shop.purchases.push(bill);
  shop.purchases.sort((one, other) => other.at - one.at);
  // When a bill is changed, its payment keeps its number and the reference that staff have entered.
  books.payments = books.payments.filter((one) => one !== paidBefore);
  if (paidNow)
    books.payments.push({
      id: paidBefore?.id ?? ++shop.lastVoucher,
      discount: 0,
      note: '',
      ref_no: '',
      ...paidBefore,
      at: bill.at,
      supplier_id,
      amount: paidNow,
      via: bill.payment_mode,
      account: accountForPayment(bill.payment_mode, entered.bank_account_id),
      allocations: [{ bill_id: id, amount: paidNow }],
      withBill: true,
    });
  return bill;
}
