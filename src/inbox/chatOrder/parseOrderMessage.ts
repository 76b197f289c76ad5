import { num } from '../../foundation/texts/numbers';
import { fmtDate } from '../../foundation/texts/time';
import { parseJsonField } from '../../foundation/records/rows';
import { textOf } from '../../foundation/texts/text';

/** An order as JSON in a message from the messaging service or the website. Its fields vary. */
export type OrderObject = Record<string, unknown>;

export type SentOrder = {
  number: string;
  note: string;
  /** When the order is wanted; empty means at once. */
  dueDate: string;
  lines: { name: string; qty: string; price: number; amount: number }[];
  total: number;
  order: OrderObject;
};

const objectOf = (value: unknown): OrderObject =>
  typeof value === 'object' && value !== null ? (value as OrderObject) : {};

/** The JSON object in a text; empty when there is none. */
export const parseJsonObject = (text: string): OrderObject => objectOf(parseJsonField(text));

function lineOf(item: unknown): SentOrder['lines'][number] {
  const { name, sku, qty, quantity, price, unit_price, total } = objectOf(item);
  const count = qty || quantity || 1;
  const each = num(price || unit_price);
  return {
    name: textOf(name || sku, 'Item'),
    qty: textOf(count, '1'),
    price: each,
    amount: num(total) || each * num(count),
  };
}

/** The order that a message holds; null when it holds none. */
export function parseOrderMessage(text: string): SentOrder | null {
  const trimmed = text.trim();
  const isOrder =
    /"(catalog_order|order_id)"/.test(text) || (trimmed.startsWith('{') && /"items"/.test(text));
  if (!isOrder) return null;
  const order = parseJsonObject(trimmed.slice(trimmed.indexOf('{'), trimmed.lastIndexOf('}') + 1));
  const { items, grand_total, total_amount, order_id, seller_note, delivery_charge, scheduled_at } = order;
  if (!items) return null;
  const delivery = num(delivery_charge) > 0 ? [{ name: 'Delivery', price: delivery_charge }] : [];
  return {
    number: textOf(order_id, 'ORD'),
    note: textOf(seller_note),
    dueDate: scheduled_at ? fmtDate(scheduled_at) : '',
    lines: [...(Array.isArray(items) ? items : []), ...delivery].map(lineOf),
    total: num(grand_total || total_amount),
    order,
  };
}
