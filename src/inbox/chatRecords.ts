/**
 * A conversation on WhatsApp, the website's chat or Instagram. Times are the back office's own texts.
 */
export type Chat = {
  /** 0 while the back office does not know the conversation yet. */
  id: number;
  /** The conversation's key: the customer's number with its country code, "web_…" or "ig_…". */
  wa_id: string;
  /** As the business saved it. */
  name: string | null;
  /** As the customer calls himself. */
  wa_name: string | null;
  assigned_to: number | null;
  assigned_name: string | null;
  /** "ai" while the assistant answers on its own. */
  chat_mode: 'ai' | 'human';
  /** 1 while the messaging service lets the shop answer freely. */
  is_window_active: number;
  last_message: string | null;
  last_message_time: string | null;
  last_message_type: string;
  last_direction: string | null;
  profile_pic: string | null;
  unread_count: number;
  city: string | null;
  state: string | null;
  lead_stage: string | null;
  /** Which of the business's numbers carries the conversation. */
  account_id: number;
  tags: unknown;
  label: string | null;
  channel: string | null;
  source: string | null;
  /** The customer whom a website visitor was linked to. */
  erp_customer_id: number | null;
};

export type ChatMessage = {
  /** Above 1,000,000,000,000 while only this phone knows the message. */
  id: number;
  wa_id: string;
  /** The messaging service's own id, which reactions and replies point to. */
  message_id: string | null;
  message: string;
  msg_type: string;
  direction: 'incoming' | 'outgoing';
  /** "pending", "sent", "delivered", "read" or "failed"; "received" for the customer's own. */
  status: string;
  media_id: string | null;
  media_url: string | null;
  image_url: string | null;
  mime_type: string | null;
  /** What this message answers. */
  reply_text: string | null;
  reaction: string | null;
  reactions: unknown;
  created_at: string;
  account_id: number;
  /** "ai" or "staff". */
  sender?: string;
  staff_name: string | null;
  web_cards?: unknown[];
  web_event?: unknown;
  web_visitor?: unknown;
};
