import { create } from 'zustand';
import type { Order } from '../foundation/records/orderRecords';
import type { FactoryBatchAlert, IncomingBatch } from './notificationEvents';

/** An order that waits to be accepted, and the time from which its card exists. */
export type HeldOrder = {
  order: Order;
  since: number;
  /** Set when the back office has ended the ring: it has "moved" to another phone, or the order is "taken". */
  stop?: 'moved' | 'taken';
};

export type Held = {
  /** Orders that wait to be accepted. Only the first one is shown; the next follows when it has been answered. */
  orders: readonly HeldOrder[];
  /** Batches that wait to be accepted, shown in the same way. */
  batches: readonly IncomingBatch[];
  /** Alerts about stopped and changed batches that the kitchen has not confirmed yet, oldest first. */
  alerts: readonly FactoryBatchAlert[];
  /** How often the button "Dekho" of a card has opened the order board. */
  looks: number;
  /** How many of these the board has reacted to. Kept here because the board may be closed in between. */
  looksFollowed: number;
  /** How often the app has heard of orders for which this phone does not ring, so that the boards can reload. */
  notes: number;
};

export const NOTHING_HELD: Held = {
  orders: [],
  batches: [],
  alerts: [],
  looks: 0,
  looksFollowed: 0,
  notes: 0,
};

/**
 * The cards that are shown above all pages. They survive an expired sign-in if the same person signs in again.
 */
export const useHeldCards = create<Held>(() => NOTHING_HELD);

/** Whether two records are the same order or batch. One that is known only from a push may have no id. */
export const isSameHeld = (one: { id: number }, other: { id: number }): boolean =>
  one === other || (one.id > 0 && one.id === other.id);

/**
 * Adds a card behind the others, or replaces the card of the same order or batch. A new card never takes the
 * place of the open one: a tap that was meant for the old card would accept the new one unread.
 */
export const withCard = <Card>(
  cards: readonly Card[],
  card: Card,
  isSame: (one: Card) => boolean,
): readonly Card[] =>
  cards.some(isSame) ? cards.map((one) => (isSame(one) ? card : one)) : [...cards, card];

export const dropOrder = (order: Order): void =>
  useHeldCards.setState(({ orders }) => ({
    orders: orders.filter((held) => !isSameHeld(held.order, order)),
  }));

export const dropOrders = (): void => useHeldCards.setState({ orders: [] });

export const noteOrders = (): void => useHeldCards.setState(({ notes }) => ({ notes: notes + 1 }));

export const lookAtBoard = (): void => useHeldCards.setState(({ looks }) => ({ looks: looks + 1 }));

export const followLooks = (looksFollowed: number): void => useHeldCards.setState({ looksFollowed });

export const dropBatch = (batch: IncomingBatch): void =>
  useHeldCards.setState(({ batches }) => ({ batches: batches.filter((one) => !isSameHeld(one, batch)) }));
