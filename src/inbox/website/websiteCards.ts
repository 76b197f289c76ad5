import type { Outcome } from '../../foundation/requests/outcome';
import { sendToCustomer } from '../inboxClient';

/** What staff ask the website to show in a visitor's chat. */
export type WebsiteCardRequest =
  | { type: 'products'; product_ids: number[] }
  | {
      type: 'staff_cart';
      items: { product_id: number; quality_id?: number; grams?: number; qty: number; name: string }[];
    }
  /** Opens the website's checkout, or asks the visitor to share where they are. */
  | { type: 'checkout' | 'ask_location' };

export type ProductsCard = {
  kind: 'products';
  title: string;
  items: {
    id: number;
    name: string;
    image: string | null;
    price?: number;
    pack?: string;
    in_stock: boolean;
    /** The product's page on the website. */
    url: string;
  }[];
};

export type ListCard = {
  kind: 'list';
  icon: string;
  title: string;
  rows: { name: string; tag?: string; sub?: string; amount?: number }[];
  total?: { label: string; amount: number };
};

/** Kinds that the app does not know are notes too. */
export type NoteCard = { kind: 'note'; icon: string; text: string };

/** What the website has shown below a message. */
export type WebChatCard = ProductsCard | ListCard | NoteCard;

/** What a visitor did on the website. */
export type WebEvent = { icon?: string; tone?: string };

/** Whom the shop has before it in a website chat. */
export type WebVisitorInfo = {
  customer_name?: string;
  customer_mobile?: string;
  online?: boolean;
  last_seen?: string;
  first_seen?: string;
  city?: string;
  device?: string;
  browser?: string;
  source?: string;
  page_views?: number;
  cart_value?: number;
};

/** Needs the connection: what a visitor sees now is of no use later. */
export const sendWebsiteCards = (
  waId: string,
  message: string,
  cards: WebsiteCardRequest[],
): Promise<Outcome> =>
  sendToCustomer(
    'kq_send_whatsapp_message',
    {
      wa_id: waId,
      account_id: 1,
      message: message.trim() || 'Ye dekhiye 👇',
      cards: JSON.stringify(cards),
    },
    'Could not send',
  );
