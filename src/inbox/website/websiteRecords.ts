import { num, pickNumbers } from '../../foundation/texts/numbers';
import {
  isRecord,
  isTruthyFlag,
  numOrNull,
  recordOrEmpty,
  recordsOrEmpty,
  type Row,
} from '../../foundation/records/rows';
import { pickTexts, textOf } from '../../foundation/texts/text';

/** A card that the website showed below a message. Unknown kinds are read as notes. */
export type WebChatCard = ReturnType<typeof webCardOf>;
export type ProductsCard = Extract<WebChatCard, { kind: 'products' }>;
export type ListCard = Extract<WebChatCard, { kind: 'list' }>;
export type NoteCard = Extract<WebChatCard, { kind: 'note' }>;

export function webCardOf({ kind, icon, title, items, rows, total, text }: Row) {
  if (kind === 'products')
    return {
      kind: 'products' as const,
      title: textOf(title),
      items: recordsOrEmpty(items).map((item) => ({
        /** `url` is the product's page on the website. */
        ...pickTexts(item, 'name', 'image', 'pack', 'url'),
        id: num(item.id),
        /** Null if the website sends no price. */
        price: numOrNull(item.price),
        in_stock: isTruthyFlag(item.in_stock),
      })),
    };
  if (kind === 'list')
    return {
      kind: 'list' as const,
      icon: textOf(icon),
      title: textOf(title),
      rows: recordsOrEmpty(rows).map((row) => ({
        ...pickTexts(row, 'name', 'tag', 'sub'),
        amount: numOrNull(row.amount),
      })),
      total: isRecord(total) ? { label: textOf(total.label), amount: num(total.amount) } : null,
    };
  return { kind: 'note' as const, icon: textOf(icon), text: textOf(text) };
}

/** An action of a website visitor. */
export type WebEvent = { icon: string; tone: string };

export const webEventOf = (row: unknown): WebEvent => pickTexts(recordOrEmpty(row), 'icon', 'tone');

/** Details about the visitor in a website chat. Unknown ones are empty. */
export type WebVisitorInfo = ReturnType<typeof webVisitorOf>;

export const webVisitorOf = (row: Row) => ({
  ...pickTexts(row, 'customer_name', 'customer_mobile', 'city', 'device', 'browser', 'source'),
  ...pickTexts(row, 'first_seen', 'last_seen'),
  online: isTruthyFlag(row.online),
  ...pickNumbers(row, 'page_views', 'cart_value'),
});

/** Live status of the visitor in a website chat. */
export type WebsiteLiveState = ReturnType<typeof websiteLiveOf>;

export function websiteLiveOf(row: Row) {
  const { count, total } = recordOrEmpty(row.cart);
  return {
    /**
     * `viewing` is the page that the visitor is looking at, or has looked at last. `checkout_step` is their step in
     * the checkout.
     */
    ...pickTexts(row, 'viewing', 'checkout_step'),
    online: isTruthyFlag(row.online),
    cart: { count: num(count), total: num(total) },
    /** A location that the visitor shared, with a link to a map. */
    location: isRecord(row.location) ? pickTexts(row.location, 'area', 'map') : null,
    /** The customer that the website has recognised; 0 if none. */
    customer_id: num(row.customer_id),
  };
}
