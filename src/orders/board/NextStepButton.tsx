import { useContext } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { Button } from '../../foundation/kit/Button';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import type { Order, OrderStatus } from '../../foundation/records/orderRecords';
import { isHeldByOther } from '../orderFacts';
import { BOARD_WORDS, statusTitle } from '../orderWords';
import type { StepResult } from '../steps/orderSteps';
import { nextOrderStep } from '../steps/nextOrderStep';
import { useOrderSteps } from '../steps/useOrderSteps';
import { BoardTimeContext } from './BoardTimeContext';
import { packingLateness } from './cardRules';

/** Colours of the "Ready" button by how long the customer has waited: on time, late, very late. */
const LATENESS_COLORS = [colors.primary, colors.warning, colors.danger];
const HELD_COLOR = colors.borderField;

type Props = {
  order: Order;
  /** The order's number, for screen readers. */
  label: string;
  staffId: number;
  onStepped: (result: StepResult) => Promise<void>;
};

/** The button for the order's next step, or its final status once nothing is left to do. */
export function NextStepButton({ order, label, staffId, onStepped }: Props) {
  const { running, take } = useOrderSteps({ order }, BOARD_WORDS, onStepped);
  const lateness = packingLateness(order, useContext(BoardTimeContext));
  const step = nextOrderStep(order);
  if (!step) return <FinalStatus status={order.status} />;

  const held = isHeldByOther(order, staffId);
  const ink = held ? colors.textSecondary : colors.white;
  const color = step.to === 'ready' ? LATENESS_COLORS[lateness] : step.color;
  return (
    <Button
      // The list shows other orders in the same place while it is scrolled.
      key={order.id}
      label={`${step.word} ${label}`}
      action={step.to}
      busy={running}
      onPress={() => take(step.to)}
      style={({ pressed }) => [
        styles.button,
        { backgroundColor: held ? HELD_COLOR : color },
        pressed && styles.pressed,
      ]}
    >
      {running ? (
        <ActivityIndicator size="small" color={ink} />
      ) : (
        <>
          <Icon name={step.icon} set={step.set} size={16} color={ink} />
          <Text numberOfLines={1} style={[styles.text, { color: ink }]}>
            {step.word}
          </Text>
        </>
      )}
    </Button>
  );
}

function FinalStatus({ status }: { status: OrderStatus }) {
  const isDone = status === 'delivered' || status === 'picked_up';
  const color = isDone ? colors.successStrong : colors.textSecondary;
  return (
    <View style={[styles.standing, isDone && styles.done]}>
      {isDone && <Icon name="check" size={14} color={color} />}
      <Text numberOfLines={1} style={[styles.text, { color }]}>
        {isDone ? 'Delivered' : statusTitle(status)}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  button: {
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minWidth: 104,
    height: 42,
    paddingHorizontal: 12,
    borderRadius: radius.sm,
  },
  pressed: { opacity: 0.8 },
  text: { flexShrink: 1, ...type.button },
  // Taps go through to the card.
  standing: {
    pointerEvents: 'none',
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    height: 32,
    paddingHorizontal: 12,
    borderRadius: 16,
    backgroundColor: colors.surfaceMuted,
  },
  done: { backgroundColor: colors.successSoft },
});
