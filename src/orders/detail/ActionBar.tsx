import { StyleSheet, View } from 'react-native';
import { BigButton } from '../../foundation/kit/BigButton';
import { colors, SCREEN_X } from '../../foundation/look/tokens';
import { SHEET_WORDS } from '../orderWords';
import type { DisplayedOrder } from '../steps/orderProgressNote';
import { nextOrderStep } from '../steps/nextOrderStep';
import { useOrderSteps } from '../steps/useOrderSteps';

type Props = {
  seen: DisplayedOrder;
  /** Called after each step, and also after a refused one, because the order may have been changed by others. */
  onStepped: () => Promise<void>;
};

/** The button for the order's next step, fixed at the bottom of its page. */
export function ActionBar({ seen, onStepped }: Props) {
  const { order } = seen;
  const { running, take } = useOrderSteps(seen, SHEET_WORDS, onStepped);
  const step = nextOrderStep(order);
  if (!step) return null;
  return (
    <View style={styles.bar}>
      <BigButton {...step} action={step.to} busy={running} onPress={() => take(step.to)} />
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
