import { listenerSet } from '../foundation/listenerSet';

/** What the website knows at this moment of the visitor in one of its chats. */
export type WebsiteLiveState = {
  /** The page or product that they look at, or looked at last. */
  viewing?: string;
  online?: boolean;
  cart?: { count: number; total: number };
  /** How far they are in the website's checkout: "address", "payment" … */
  checkout_step?: string;
  /** A place that they shared, with a link that shows it on a map. */
  location?: { area: string; map: string };
  /** The shop's customer, where they are known as one. */
  customer_id?: number | string;
};

const states = new Map<string, WebsiteLiveState>();

/** Hears which chat's visitor has just been told of anew. */
export const onWebsiteLive = listenerSet<[waId: string]>();

/** An answer that says nothing of the visitor leaves what was known before. */
export function setWebsiteLive(waId: string, state: WebsiteLiveState | null | undefined): void {
  if (!state) return;
  states.set(waId, state);
  onWebsiteLive.tell(waId);
}

export const getWebsiteLive = (waId: string): WebsiteLiveState | null => states.get(waId) ?? null;
