import { StyleSheet, View } from 'react-native';
import { BigButton } from '../../foundation/kit/BigButton';
import type { IconSet } from '../../foundation/kit/Icon';
import { colors, SCREEN_X } from '../../foundation/look/tokens';
import { nextStatus, type OrderStatus } from '../../foundation/records/orderRecords';
import { SHEET_WORDS } from '../orderWords';
import { isBroughtBack, type SeenOrder } from '../steps/standing';
import { useOrderSteps } from '../steps/useOrderWork';

type Step = { text: string; icon: string; set?: IconSet; color: string };

/** By the status that a step leads to. */
const STEPS: Partial<Record<OrderStatus, Step>> = {
  preparing: { text: 'Accept & Start Preparing', icon: 'check', color: colors.go },
  ready: { text: 'Mark Ready & Packed 📦', icon: 'package', color: colors.primary },
  out_for_delivery: {
    text: 'Dispatch / Out for Delivery 🚚',
    icon: 'motorbike',
    set: 'mci',
    color: colors.indigo,
  },
  delivered: { text: 'Mark Delivered & Settle Bill ✅', icon: 'check-circle', color: colors.success },
};

const HANDOVER: Step = {
  text: 'Ready at Shop — Handed Over 🛍️',
  icon: 'shopping-bag',
  color: colors.success,
};

const SOLD_ANYWAY: Step = {
  text: 'Maal de diya? Entry karo',
  icon: 'cash',
  set: 'mci',
  color: colors.warning,
};

type Props = {
  seen: SeenOrder;
  /** Also after a refusal: a colleague was faster, or the customer has cancelled. */
  onStepped: () => Promise<void>;
};

/** The step that comes next, always in reach. */
export function ActionBar({ seen, onStepped }: Props) {
  const { order } = seen;
  const { running, take } = useOrderSteps(seen, SHEET_WORDS, onStepped);
  const isSoldAnyway = isBroughtBack(order);
  const next = isSoldAnyway ? 'delivered' : nextStatus(order);
  const isHandover = order.status === 'ready' && next === 'delivered';
  const step = next && (isSoldAnyway ? SOLD_ANYWAY : isHandover ? HANDOVER : STEPS[next]);
  if (!next || !step) return null;
  return (
    <View style={styles.bar}>
      <BigButton {...step} busy={running} onPress={() => take(next)} />
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    paddingHorizontal: SCREEN_X,
    paddingVertical: 10,
    borderTopWidth: 1,
    borderTopColor: colors.border,
    backgroundColor: colors.surface,
  },
});
