import { create } from 'zustand';
import type { Order } from '../foundation/records/orderRecords';
import type { FactoryBatchAlert, IncomingBatch } from './notificationEvents';

/** An order that wants an answer, and since when the phone has been asking for it. */
export type HeldOrder = {
  order: Order;
  since: number;
  /** The back office has ended its ring: another phone rings on, or somebody has the order. */
  stop?: 'moved' | 'taken';
};

export type Held = {
  /** Orders that want an answer. The first one is seen until it is answered; the others wait behind it. */
  orders: readonly HeldOrder[];
  /** Batches that want to be accepted, in the same way. */
  batches: readonly IncomingBatch[];
  /** Stopped and changed batches that the floor has not seen yet, in their order. */
  alerts: readonly FactoryBatchAlert[];
  /** How often somebody was led from the card to the board, to see a new order there. */
  looks: number;
  /** How many of them the board has followed: it may have been closed and opened again since. */
  looksFollowed: number;
  /** How often something was heard of orders that ring for nobody here. */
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

/** What the shell shows above its pages. It stays when a sign-in ends by itself and the person comes back. */
export const useHeldCards = create<Held>(() => NOTHING_HELD);

/** What came by a push alone may have no id. */
export const isSameHeld = (one: { id: number }, other: { id: number }): boolean =>
  one === other || (one.id > 0 && one.id === other.id);

/**
 * What is new waits behind the card that is open: taking its place, it would be accepted unread by a finger that is on
 * its way. What rings again keeps its place.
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
