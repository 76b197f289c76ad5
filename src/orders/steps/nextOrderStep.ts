import type { IconName, IconSet } from '../../foundation/kit/Icon';
import { colors } from '../../foundation/look/tokens';
import { nextOrderStatus, type Order, type OrderStatus } from '../../foundation/records/orderRecords';

/** The button of a step: `word` is its text on the board, `text` the one on the detail page. */
export type StepButtonLook = { word: string; text: string; icon: IconName; set?: IconSet; color: string };

/** The button of each step, by the status that the step leads to. */
const LOOKS: Partial<Record<OrderStatus, StepButtonLook>> = {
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
const HANDOVER: StepButtonLook = {
  word: 'Handed Over',
  text: 'Ready at Shop — Handed Over 🛍️',
  icon: 'shopping-bag',
  color: colors.success,
};

/** The next step for an order: its button and the status that it leads to. Undefined if nothing is left to do. */
export function nextOrderStep(order: Order): (StepButtonLook & { to: OrderStatus }) | undefined {
  const to = nextOrderStatus(order);
  const look = to && (order.status === 'ready' && to === 'delivered' ? HANDOVER : LOOKS[to]);
  return look && { ...look, to };
}
