import type { IconName, IconSet } from '../../foundation/kit/Icon';
import { colors } from '../../foundation/look/tokens';
import { nextStatus, type Order, type OrderStatus } from '../../foundation/records/orderRecords';

/** A button: in a word on the board, in full on the order's own sheet. */
export type StepLook = { word: string; text: string; icon: IconName; set?: IconSet; color: string };

/** By the status that a step leads to. */
const LOOKS: Partial<Record<OrderStatus, StepLook>> = {
  preparing: { word: 'Accept', text: 'Accept & Start Preparing', icon: 'check', color: colors.go },
  ready: { word: 'Ready', text: 'Mark Ready & Packed 📦', icon: 'package', color: colors.primary },
  out_for_delivery: {
    word: 'Dispatch',
    text: 'Dispatch / Out for Delivery 🚚',
    icon: 'motorbike',
    set: 'mci',
    color: colors.indigo,
  },
  delivered: {
    word: 'Deliver',
    text: 'Mark Delivered & Settle Bill ✅',
    icon: 'check-circle',
    color: colors.success,
  },
};
const HANDOVER: StepLook = {
  word: 'Handed Over',
  text: 'Ready at Shop — Handed Over 🛍️',
  icon: 'shopping-bag',
  color: colors.success,
};

/** What staff press next for an order, and the status that it leads to; undefined where nothing is left to do. */
export function nextStep(order: Order): (StepLook & { to: OrderStatus }) | undefined {
  const to = nextStatus(order);
  const look = to && (order.status === 'ready' && to === 'delivered' ? HANDOVER : LOOKS[to]);
  return look && { ...look, to };
}
