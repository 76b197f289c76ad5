import { num, numsOf } from '../../foundation/texts/numbers';
import { isRecord, isSet, numOrNull, recordIn, recordsIn, type Row } from '../../foundation/records/rows';
import { textOf, textsOf } from '../../foundation/texts/text';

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
      items: recordsIn(items).map((item) => ({
        /** `url` is the product's page on the website. */
        ...textsOf(item, 'name', 'image', 'pack', 'url'),
        id: num(item.id),
        /** Null if the website gives none. */
        price: numOrNull(item.price),
        in_stock: isSet(item.in_stock),
      })),
    };
  if (kind === 'list')
    return {
      kind: 'list' as const,
      icon: textOf(icon),
      title: textOf(title),
      rows: recordsIn(rows).map((row) => ({
        ...textsOf(row, 'name', 'tag', 'sub'),
        amount: numOrNull(row.amount),
      })),
      total: isRecord(total) ? { label: textOf(total.label), amount: num(total.amount) } : null,
    };
  return { kind: 'note' as const, icon: textOf(icon), text: textOf(text) };
}

/** An action of a website visitor. */
export type WebEvent = { icon: string; tone: string };

export const webEventOf = (row: unknown): WebEvent => textsOf(recordIn(row), 'icon', 'tone');

/** Details about the visitor in a website chat. Unknown ones are empty. */
export type WebVisitorInfo = ReturnType<typeof webVisitorOf>;

export const webVisitorOf = (row: Row) => ({
  ...textsOf(row, 'customer_name', 'customer_mobile', 'city', 'device', 'browser', 'source'),
  ...textsOf(row, 'first_seen', 'last_seen'),
  online: isSet(row.online),
  ...numsOf(row, 'page_views', 'cart_value'),
});

/** Live status of the visitor in a website chat. */
export type WebsiteLiveState = ReturnType<typeof websiteLiveOf>;

export function websiteLiveOf(row: Row) {
  const { count, total } = recordIn(row.cart);
  return {
    /**
     * `viewing` is the page they are looking at, or looked at last; `checkout_step` is their step in the checkout.
     */
    ...textsOf(row, 'viewing', 'checkout_step'),
    online: isSet(row.online),
    cart: { count: num(count), total: num(total) },
    /** A location that the visitor shared, with a link to a map. */
    location: isRecord(row.location) ? textsOf(row.location, 'area', 'map') : null,
    /** The customer that the website has recognised; 0 if none. */
    customer_id: num(row.customer_id),
  };
}
