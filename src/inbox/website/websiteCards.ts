import type { Outcome } from '../../foundation/requests/outcome';
import { sendToCustomer } from '../inboxClient';

/** A card that staff can send to a website visitor's chat. */
export type WebsiteCardRequest =
  | { type: 'products'; product_ids: number[] }
  | {
      type: 'staff_cart';
      items: { product_id: number; quality_id?: number; grams?: number; qty: number; name: string }[];
    }
  /** Opens the website's checkout, or asks the visitor for their location. */
  | { type: 'checkout' | 'ask_location' };

/** Without a connection the cards are not queued, because they are of no use once the visitor has left. */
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
