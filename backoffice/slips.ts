import { randomUUID } from 'node:crypto';
import { cartIn } from './cartIn.ts';
import type { OrderRow } from './orders.ts';
import type { Bill, PrintJob, Shop } from './shop.ts';
import { serverTime } from './time.ts';
import { SHOP_ADDRESS } from './town.ts';

const DESIGN = {
  heading: 'Kalvora Dry Fruits & Sweets',
  address: SHOP_ADDRESS,
  footer: 'Thank you! Please visit again.',
};

type Slip = {
  title: string;
  at: string;
  customer: string;
  address?: string;
  notes?: string;
  lines: { name: string; quantity: string; amount: number }[];
  /** Adds up to what is due. */
  sums: [name: string, amount: number][];
  paid: string;
};

export function addPrintJob(shop: Shop, job: PrintJob): void {
  shop.printQueue.set(`-${randomUUID()}`, job);
}

function queueSlip(shop: Shop, kind: string, doc: Slip): void {
  const { version } = shop.printPacks['slip-pack.js']!;
  const sums = doc.sums.filter(([, amount], nth) => !nth || amount);
  const data = { pack_version: version, design: DESIGN, kind, doc: { ...doc, sums } };
  addPrintJob(shop, { type: 'slip', timestamp: Math.floor(Date.now() / 1000), data });
}

type Line = { product: string; quality_name: string; grams: number; amount: number };

export function queueBill(shop: Shop, { no, at, fields }: Bill): void {
  queueSlip(shop, 'bill', {
    title: `Bill ${no}`,
    at: serverTime(at),
    customer: [fields.cust_name, fields.cust_mobile].filter(Boolean).join(', '),
    address: fields.delivery_address,
    notes: fields.notes,
    lines: cartIn<Line>(fields).map(({ product, quality_name, grams, amount }) => ({
      name: `${product} ${quality_name}`,
      quantity: `${grams} g`,
      amount,
    })),
    sums: [
      ['Items', Number(fields.subtotal)],
      ['Packing', Number(fields.packaging || 0)],
      ['Discount', -Number(fields.bill_discount || 0)],
    ],
    paid: Number(fields.pay_credit) ? 'udhaar' : Number(fields.pay_upi) ? 'UPI' : 'cash',
  });
}

export function queueReturn(
  shop: Shop,
  no: string,
  customer: string,
  total: number,
  lines: { name: string; quality_name: string; unit: string; qty: number; rate: number }[],
): void {
  queueSlip(shop, 'bill', {
    title: `Return ${no}`,
    at: serverTime(Date.now()),
    customer,
    lines: lines.map(({ name, quality_name, unit, qty, rate }) => ({
      name: `${name} ${quality_name}`,
      quantity: `${qty} ${unit}`,
      amount: Math.round(qty * rate),
    })),
    sums: [['Taken back', total]],
    paid: 'back',
  });
}

export function queueOrder(shop: Shop, order: OrderRow, isTicket: boolean): void {
  queueSlip(shop, isTicket ? 'kot' : 'delivery_bill', {
    title: `Order ${order.order_no}`,
    at: order.created_at,
    customer: `${order.customer_name}, ${order.customer_mobile}`,
    address: order.delivery_address,
    notes: order.notes,
    lines: order.items.map(({ product_name, quality_name, weight_label, quantity, subtotal }) => ({
      name: `${product_name} ${quality_name}`,
      quantity: `${quantity} x ${weight_label}`,
      amount: subtotal,
    })),
    sums: [
      ['Items', order.subtotal],
      ['Delivery', order.delivery_charge],
      ['Discount', -order.bill_discount],
    ],
    paid: order.payment_mode,
  });
}
