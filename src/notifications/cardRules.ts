import { ackBatchAlert } from '../factory/batch/batchChanges';
import { beforeSignOut } from '../foundation/session/session';
import { whileSignedIn } from '../foundation/session/whileSignedIn';
import type { Order } from '../foundation/records/orderRecords';
import { countPendingOrders, knowPendingOrders } from '../orders/pendingOrders';
import {
  type Held,
  type HeldOrder,
  isSameHeld,
  NOTHING_HELD,
  useHeldCards,
  withCard,
} from '../ringing/heldCards';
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
  stopUnlessOrders,
} from '../ringing/rings';
import { clock } from '../platform/clock';

/** The newest word on a batch replaces what was said of it before, and takes nothing from the other batches. */
function holdAlert(alert: FactoryBatchAlert): void {
  const { batch_id: id, batch_no } = alert;
  useHeldCards.setState(({ alerts, batches }) => ({
    alerts: [...alerts.filter((one) => one.batch_id !== id || one.batch_no !== batch_no), alert],
    batches: alert.alert === 'stop' ? batches.filter((batch) => batch.id !== id) : batches,
  }));
  // It will never be cooked.
  if (alert.alert === 'stop' && id) void cancelBatchReminders(id);
}

export function seeAlert(alert: FactoryBatchAlert): void {
  stopUnlessOrders();
  if (alert.batch_id) void ackBatchAlert(alert.batch_id);
  useHeldCards.setState(({ alerts }) => ({ alerts: alerts.filter((one) => one !== alert) }));
}

/** Only whoever asks for an order sees it before the others. */
function hold(order: Order, isAsked = false): void {
  void countPendingOrders();
  if (!isAsked && showNativeOrderCard(order)) return;
  const held: HeldOrder = { order, since: clock.now() };
  useHeldCards.setState(({ orders }) => {
    const isSame = (one: HeldOrder): boolean => isSameHeld(one.order, order);
    if (isAsked) return { orders: [held, ...orders.filter((one) => one.stop !== 'taken' && !isSame(one))] };
    return { orders: withCard(orders, held, isSame) };
  });
}

const holdBatch = (batch: IncomingBatch): void =>
  useHeldCards.setState(({ batches }) => ({
    batches: withCard(batches, batch, (one) => isSameHeld(one, batch)),
  }));

/**
 * An order needs to ring no longer; 0 means whatever rings. The reason is "moved" when the ring went on to another staff
 * member, otherwise somebody has taken the order. The card that is seen says so; one behind it goes without a word.
 */
export function tellRingStop(orderId: number, reason: string): void {
  const stop = reason === 'moved' ? 'moved' : 'taken';
  useHeldCards.setState(({ orders }) => {
    const [seen] = orders;
    return {
      orders: orders
        .filter((held) => held === seen || held.order.id !== orderId || stop === 'moved')
        .map((held) => (held.order.id === orderId || (!orderId && held === seen) ? { ...held, stop } : held)),
    };
  });
}

/** Only one thing rings at a time: what has waited behind it calls once that is answered, or has gone by itself. */
function callNext(held: Held, before: Held): void {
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

whileSignedIn(() => {
  const ends = [
    useHeldCards.subscribe(callNext),
    onIncomingOrder.add(hold),
    onIncomingFactoryBatch.add(holdBatch),
    onFactoryBatchAlert.add(holdAlert),
    // Whoever was called by a notification may have been called for an order.
    onNavigateRequest.add(() => void countPendingOrders()),
  ];
  return () => ends.forEach((end) => end());
});

beforeSignOut.add(() => {
  knowPendingOrders(0);
  useHeldCards.setState(NOTHING_HELD);
});
