import { randomUUID } from 'node:crypto';
import { sumOf, unpaidOnBill, unpaidReturns } from './accounts.ts';
import { parseCart } from './parseCart.ts';
import { findSoldGrade, type SoldLine, soldQuantityText } from './catalogue.ts';
import { exact } from './exact.ts';
import type { Amount, Batch, Transfer } from './factory.ts';
import { requireStockItem } from './factoryStock.ts';
import { type OrderRow, paidSoFar } from './orders.ts';
import { bookEntryOf } from './productBook.ts';
import { qrDots } from './qrDots.ts';
import type { Bill, PrintJob, Shop } from './shop.ts';
import { serverTime } from './time.ts';
import { SHOP_ADDRESS } from './town.ts';

const DESIGN = {
  heading: 'Kalvora Dry Fruits & Sweets',
  address: SHOP_ADDRESS,
  gstin: '27AAKCK4120P1Z6',
  footer: 'Thank you! Please visit again.',
};

type Sum = [name: string, amount: number];

type Slip = {
  title: string;
  /** Printed at the top, also as a QR code. */
  code?: string;
  at: string;
  /** When a booking is due. */
  due?: string;
  lines: { name: string; quantity: string; amount: number; more?: string }[];
  /** How the total is made up, and how it was or will be paid. Amounts of 0 are not printed. */
  sums: Sum[];
  total: number;
  paid: Sum[];
  /** Only on tax invoices. */
  tax?: Sum[];
  words: (string | undefined)[];
  notes?: string;
};

/** Adds a job to the print queue, and returns its key. */
export function addPrintJob(shop: Shop, job: PrintJob): string {
  const name = `-${randomUUID()}`;
  shop.printQueue.set(name, job);
  return name;
}

const person = (name?: string, mobile?: string): string => [name, mobile].filter(Boolean).join(', ');

const withoutZeros = (list: Sum[]): Sum[] => list.filter(([, amount]) => Math.abs(amount) >= 0.005);

function queueSlip(shop: Shop, kind: string, slip: Slip): void {
  const { version } = shop.printPacks['slip-pack.js']!;
  const { sums, paid, words } = slip;
  const dots = slip.code && qrDots(slip.code);
  const doc = {
    ...slip,
    dots,
    sums: withoutZeros(sums),
    paid: withoutZeros(paid),
    words: words.filter(Boolean),
  };
  const data = { pack_version: version, design: DESIGN, kind, doc };
  addPrintJob(shop, { type: 'slip', timestamp: Math.floor(Date.now() / 1000), data });
}

/** For example "Sun, 27 Dec, 6:30 pm". */
const formatTime = (time: string, year?: 'numeric'): string =>
  new Date(`${time.replace(' ', 'T')}Z`).toLocaleString('en-IN', {
    timeZone: 'UTC',
    weekday: 'short',
    day: 'numeric',
    month: 'short',
    year,
    hour: 'numeric',
    minute: '2-digit',
  });

type Line = SoldLine & { product: string; quality_name: string };

/**
 * The GST that is included in the prices. Half goes to the country and half to the state, or all to the
 * country if the buyer is from another state.
 */
function taxIn(lines: { amount: number; rate: number }[], charged: number, buyer = DESIGN.gstin): Sum[] {
  const isFromAfar = buyer.slice(0, 2) !== DESIGN.gstin.slice(0, 2);
  return [...new Set(lines.map(({ rate }) => rate))].flatMap((rate): Sum[] => {
    const amount = charged * sumOf(lines, (line) => (line.rate === rate ? line.amount : 0));
    const tax = (amount * rate) / (100 + rate);
    const halves: Sum[] = [
      [`CGST ${rate / 2}%`, tax / 2],
      [`SGST ${rate / 2}%`, tax / 2],
    ];
    return [
      [`Taxable at ${rate}%`, amount - tax],
      ...(isFromAfar ? [[`IGST ${rate}%`, tax] as Sum] : halves),
    ];
  });
}

export function queueBill(shop: Shop, bill: Bill): void {
  const { no, at, fields } = bill;
  const money = (name: string): number => Number(fields[name] || 0);
  const total = money('total_amount');
  const exact = money('subtotal') + money('packaging') - money('bill_discount');
  const isInvoice = fields.gst_type === 'gst';
  const [dues, duesByUpi] = [money('prev_due_paid'), money('prev_due_upi')];
  const [open, back] = [unpaidOnBill(shop, bill), unpaidReturns(shop, bill)];
  const lines = parseCart<Line>(fields).map((line) => {
    const found = findSoldGrade(shop.products, line);
    const { hsn_code, gst_percent } = found ? bookEntryOf(found.product) : { hsn_code: '', gst_percent: 5 };
    return {
      name: `${line.product} ${line.quality_name}`,
      quantity: soldQuantityText(found, line),
      amount: line.amount,
      rate: gst_percent,
      ...(isInvoice && { more: `HSN ${hsn_code}, GST ${gst_percent}%` }),
    };
  });
  queueSlip(shop, 'bill', {
    title: `Bill ${no}`,
    at: formatTime(serverTime(at), 'numeric'),
    lines,
    sums: [
      ['Items', money('subtotal')],
      ['Packing', money('packaging')],
      ['Discount', -money('bill_discount')],
      ['Rounding', total - exact],
    ],
    total,
    paid: [
      ['Paid on account', dues],
      ['Cash', money('pay_cash') + dues - duesByUpi],
      ['UPI', money('pay_upi') + duesByUpi],
      ['Came back', back],
      ['From advance, or paid since', money('pay_credit') - back - open],
      ['Udhaar, still to pay', open],
    ],
    ...(isInvoice && { tax: taxIn(lines, exact / money('subtotal'), fields.cust_gstin || undefined) }),
    words: [
      person(fields.cust_name, fields.cust_mobile),
      fields.cust_gstin && `GSTIN ${fields.cust_gstin}`,
      fields.delivery_address,
    ],
    notes: fields.notes,
  });
}

export function queueReturn(
  shop: Shop,
  no: string,
  customer: string,
  mode: string,
  total: number,
  lines: { name: string; quality_name: string; unit: string; qty: number; rate: number }[],
): void {
  queueSlip(shop, 'bill', {
    title: `Return ${no}`,
    at: formatTime(serverTime(Date.now()), 'numeric'),
    lines: lines.map(({ name, quality_name, unit, qty, rate }) => ({
      name: `${name} ${quality_name}`,
      quantity: `${qty} ${unit}`,
      amount: qty * rate,
    })),
    sums: [],
    total,
    paid: [[mode === 'Cash' ? 'Given back in cash' : 'Taken off the account', total]],
    words: [customer],
  });
}

const titleOf = ({ order_no }: OrderRow): string => `Order ${order_no}`;

/** Removes the slips of a cancelled order from the print queue. */
export function removeOrderSlips({ printQueue }: Shop, order: OrderRow): void {
  for (const [key, { data }] of printQueue)
    if ((data?.doc as Slip | undefined)?.title === titleOf(order)) printQueue.delete(key);
}

export function queueOrder(shop: Shop, order: OrderRow, isTicket: boolean): void {
  const { total_amount: total, payment_mode: mode, scheduled_at: due, receiver_mobile: gift } = order;
  const paid = paidSoFar(order);
  const packing = Number(order.fields?.packaging ?? 0);
  // The receiver of a gift must not see its price.
  queueSlip(shop, isTicket || gift ? 'kot' : 'delivery_bill', {
    title: titleOf(order),
    at: formatTime(order.created_at, 'numeric'),
    due: due ? formatTime(due) : order.delivery_slot_label,
    lines: order.items.map(({ product_name, quality_name, weight_label, quantity, subtotal }) => ({
      name: `${product_name} ${quality_name}`,
      quantity: `${quantity} x ${weight_label}`,
      amount: subtotal,
    })),
    sums: [
      ['Items', order.subtotal],
      ['Delivery', order.delivery_charge],
      ['Packing', packing],
      ['Discount', -order.bill_discount],
      ['Rounding', total - order.subtotal - order.delivery_charge - packing + order.bill_discount],
    ],
    total,
    paid: [
      [mode === 'PARTIAL' ? 'Advance paid' : `Paid, ${mode}`, paid],
      [mode === 'CREDIT' ? 'Udhaar, still to pay' : 'STILL TO PAY', total - paid],
    ],
    words: [
      person(gift ? order.receiver_name : order.customer_name, gift || order.customer_mobile),
      order.delivery_address,
      gift && `Gift from ${order.customer_name}`,
    ],
    notes: order.notes,
  });
}

const amountsOf = (shop: Shop, items: Amount[]) =>
  items.map(({ quality_id, qty }) => {
    const { product_name, quality_name, unit } = requireStockItem(shop, quality_id);
    return { name: `${product_name} ${quality_name}`.trim(), quantity: `${exact(qty)} ${unit}`, amount: 0 };
  });

const NO_MONEY = { sums: [], total: 0, paid: [] };

/** Prints what goes into a batch, for its cook. Scanning the code on the slip opens the batch. */
export function queueBatch(shop: Shop, batch: Batch, withRecipe = false): void {
  const { id, recipe, output_qty, items, notes, ready_by, created_at, cook } = batch;
  queueSlip(shop, 'kot', {
    ...NO_MONEY,
    title: `${recipe.makes.product_name} ${output_qty} ${recipe.makes.unit}`,
    code: `B-${id}`,
    at: formatTime(created_at, 'numeric'),
    due: ready_by && formatTime(ready_by),
    lines: amountsOf(
      shop,
      items.map(({ quality_id, qty_kg }) => ({ quality_id, qty: qty_kg })),
    ),
    words: [cook],
    notes: [notes, withRecipe && recipe.notes].filter(Boolean).join(' '),
  });
}

/** Prints the slip that goes along with material. */
export function queueTransfer(shop: Shop, { id, at, to, staff, items }: Transfer): void {
  queueSlip(shop, 'kot', {
    ...NO_MONEY,
    title: `TR-${id} to the ${to}`,
    code: `TR-${id}`,
    at: formatTime(at, 'numeric'),
    lines: amountsOf(shop, items),
    words: [staff],
  });
}
