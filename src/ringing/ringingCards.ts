import { create } from 'zustand';
import type { Order } from '../foundation/records/orderRecords';
import type { FactoryBatchAlert, IncomingBatch } from './notificationEvents';

/** An order that waits to be accepted, and the time from which its card exists. */
export type RingingOrder = {
  order: Order;
  since: number;
  /** Set when the back office has ended the ring: it has "moved" to another phone, or the order is "taken". */
  stop?: 'moved' | 'taken';
};

export type RingingCards = {
  /** Orders that wait to be accepted. Only the first one is shown; the next follows when it has been answered. */
  orders: readonly RingingOrder[];
  /** Batches that wait to be accepted, shown in the same way. */
  batches: readonly IncomingBatch[];
  /** Alerts about stopped and changed batches that the kitchen has not confirmed yet, oldest first. */
  alerts: readonly FactoryBatchAlert[];
  /** How often the button "Dekho" of a card has opened the order board. */
  boardRequests: number;
  /** How many of these the board has reacted to. Kept here because the board may be closed in between. */
  boardRequestsDone: number;
  /** Counts the pushes about orders for which this phone does not ring. The order boards reload at each of them. */
  silentOrderCount: number;
};

export const NO_RINGING_CARDS: RingingCards = {
  orders: [],
  batches: [],
  alerts: [],
  boardRequests: 0,
  boardRequestsDone: 0,
  silentOrderCount: 0,
};

/**
 * The cards that are shown above all pages. They survive an expired sign-in if the same person signs in again.
 */
export const useRingingCards = create<RingingCards>(() => NO_RINGING_CARDS);

/** Whether two records are the same order or batch. One that is known only from a push may have no id. */
export const isSameRecord = (one: { id: number }, other: { id: number }): boolean =>
  one === other || (one.id > 0 && one.id === other.id);

/**
 * Adds a card behind the others, or replaces the card of the same order or batch. A new card never takes the
 * place of the open one: a tap that was meant for the old card would accept the new one unread.
 */
export const addOrReplaceCard = <Card>(
  cards: readonly Card[],
  card: Card,
  isSame: (one: Card) => boolean,
): readonly Card[] =>
  cards.some(isSame) ? cards.map((one) => (isSame(one) ? card : one)) : [...cards, card];

export const removeOrderCard = (order: Order): void =>
  useRingingCards.setState(({ orders }) => ({
    orders: orders.filter((held) => !isSameRecord(held.order, order)),
  }));

export const removeOrderCards = (): void => useRingingCards.setState({ orders: [] });

export const reportSilentOrder = (): void =>
  useRingingCards.setState(({ silentOrderCount }) => ({ silentOrderCount: silentOrderCount + 1 }));

export const requestOrderBoard = (): void =>
  useRingingCards.setState(({ boardRequests }) => ({ boardRequests: boardRequests + 1 }));

export const confirmBoardRequests = (requestCount: number): void =>
  useRingingCards.setState({ boardRequestsDone: requestCount });

export const removeBatchCard = (batch: IncomingBatch): void =>
  useRingingCards.setState(({ batches }) => ({
    batches: batches.filter((one) => !isSameRecord(one, batch)),
  }));
