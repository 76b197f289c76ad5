import { ackBatchAlert } from '../factory/batch/batchChanges';
import { beforeSignOut } from '../foundation/session/session';
import { runWhileSignedIn } from '../foundation/session/runWhileSignedIn';
import type { Order } from '../foundation/records/orderRecords';
import { countPendingOrders, setPendingOrdersCount } from '../orders/pendingOrders';
import {
  addOrReplaceCard,
  isSameRecord,
  NO_RINGING_CARDS,
  type RingingCards,
  type RingingOrder,
  useRingingCards,
} from '../ringing/ringingCards';
import {
  type FactoryBatchAlert,
  type IncomingBatch,
  onFactoryBatchAlert,
  onIncomingFactoryBatch,
  onIncomingOrder,
  onNavigateRequest,
} from '../ringing/notificationEvents';
import {
  cancelBatchReminders,
  showNativeOrderCard,
  startIncomingFactoryBatchRing,
  startIncomingOrderRing,
  stopRingUnlessForOrders,
} from '../ringing/rings';
import { clock } from '../platform/clock';

/** Adds an alert, which replaces an earlier one about the same batch. */
function addAlert(alert: FactoryBatchAlert): void {
  const { batch_id: id, batch_no } = alert;
  useRingingCards.setState(({ alerts, batches }) => ({
    alerts: [...alerts.filter((one) => one.batch_id !== id || one.batch_no !== batch_no), alert],
    batches: alert.alert === 'stop' ? batches.filter((batch) => batch.id !== id) : batches,
  }));
  // A stopped batch needs no reminder of its cook time.
  if (alert.alert === 'stop' && id) void cancelBatchReminders(id);
}

export function confirmAlert(alert: FactoryBatchAlert): void {
  stopRingUnlessForOrders();
  if (alert.batch_id) void ackBatchAlert(alert.batch_id);
  useRingingCards.setState(({ alerts }) => ({ alerts: alerts.filter((one) => one !== alert) }));
}

/** Adds an order's card: behind the others, or before them if the user has asked to see it. */
function addOrderCard(order: Order, isAsked = false): void {
  void countPendingOrders();
  if (!isAsked && showNativeOrderCard(order)) return;
  const held: RingingOrder = { order, since: clock.now() };
  useRingingCards.setState(({ orders }) => {
    const isSame = (one: RingingOrder): boolean => isSameRecord(one.order, order);
    if (isAsked) return { orders: [held, ...orders.filter((one) => one.stop !== 'taken' && !isSame(one))] };
    return { orders: addOrReplaceCard(orders, held, isSame) };
  });
}

const addBatchCard = (batch: IncomingBatch): void =>
  useRingingCards.setState(({ batches }) => ({
    batches: addOrReplaceCard(batches, batch, (one) => isSameRecord(one, batch)),
  }));

/**
 * Marks an order's card when the back office has ended its ring; id 0 means the card that is shown. With the
 * reason "moved" another phone rings now, otherwise somebody has accepted the order. Cards of accepted orders
 * that are not shown yet are removed.
 */
export function markRingStopped(orderId: number, reason: string): void {
  const stop = reason === 'moved' ? 'moved' : 'taken';
  useRingingCards.setState(({ orders }) => {
    const [seen] = orders;
    return {
      orders: orders
        .filter((held) => held === seen || held.order.id !== orderId || stop === 'moved')
        .map((held) => (held.order.id === orderId || (!orderId && held === seen) ? { ...held, stop } : held)),
    };
  });
}

/** Rings for the next card when the one before it is gone, because only one thing rings at a time. */
function ringForNextCard(held: RingingCards, before: RingingCards): void {
  const [cards, seen] = [held, before].map(({ alerts, batches, orders }) => [
    ...alerts,
    ...batches,
    ...orders,
  ]);
  if (cards!.length >= seen!.length || cards![0] === seen![0] || held.alerts.length) return;
  const [[batch], [order]] = [held.batches, held.orders];
  if (batch) startIncomingFactoryBatchRing(batch);
  else if (order && !order.stop) startIncomingOrderRing(order.order);
}

runWhileSignedIn(() => {
  const ends = [
    useRingingCards.subscribe(ringForNextCard),
    onIncomingOrder.add(addOrderCard),
    onIncomingFactoryBatch.add(addBatchCard),
    onFactoryBatchAlert.add(addAlert),
    // The notification that led to a page may have been about a new order.
    onNavigateRequest.add(() => void countPendingOrders()),
  ];
  return () => ends.forEach((end) => end());
});

beforeSignOut.add(() => {
  setPendingOrdersCount(0);
  useRingingCards.setState(NO_RINGING_CARDS);
});
