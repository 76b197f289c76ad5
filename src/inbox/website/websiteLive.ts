import { useSyncExternalStore } from 'react';
import { keepSame } from '../../foundation/keepSame';
import { listenerSet } from '../../foundation/listenerSet';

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

/** Hears which chat's visitor has gone on. */
const onWebsiteLive = listenerSet<[waId: string]>();

/** An answer that says nothing of the visitor leaves what was known before. */
export function setWebsiteLive(waId: string, state: WebsiteLiveState | null | undefined): void {
  const before = states.get(waId);
  const next = state ? keepSame(before, state) : before;
  if (!next || next === before) return;
  states.set(waId, next);
  onWebsiteLive.tell(waId);
}

export const getWebsiteLive = (waId: string): WebsiteLiveState | null => states.get(waId) ?? null;

export const useWebsiteLive = (waId: string): WebsiteLiveState | null =>
  useSyncExternalStore(onWebsiteLive.add, () => getWebsiteLive(waId));
