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
