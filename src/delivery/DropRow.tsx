import { Pressable, StyleSheet, View } from 'react-native';
import { IconButton } from '../foundation/kit/IconButton';
import { Text } from '../foundation/kit/Text';
import { wholeRupees } from '../foundation/texts/amounts';
import { colors, type } from '../foundation/look/tokens';
import { hasPin } from '../places/orderPlace';
import { cashOf, type Drop, nameOf } from './drops';
import { NameLine } from './NameLine';
import { pinStatus } from './pinStatus';
import { RouteMark } from './RouteMark';

type Props = {
  drop: Drop;
  /** Its position in the route, from 0. */
  place: number;
  isLast: boolean;
  onOpen: (id: string) => void;
  onMove: (id: string, step: 1 | -1) => void;
  onRemove: (id: string) => void;
};

const STEP = 38;

/** One stop of the route. */
export function DropRow({ drop, place, isLast, onOpen, onMove, onRemove }: Props) {
  const name = nameOf(drop) || 'New drop — tap to fill';
  const status = pinStatus(drop);
  const cash = cashOf(drop);
  const steps = [
    {
      icon: 'chevron-up',
      label: `Move ${name} up`,
      disabled: place === 0,
      onPress: () => onMove(drop.id, -1),
    },
    { icon: 'chevron-down', label: `Move ${name} down`, disabled: isLast, onPress: () => onMove(drop.id, 1) },
    { icon: 'x', label: `Remove ${name}`, onPress: () => onRemove(drop.id) },
  ];
  return (
    <View style={styles.row}>
      <RouteMark color={hasPin(drop) ? colors.primary : colors.amber} goesOn={!isLast}>
        {place + 1}
      </RouteMark>
      <View style={styles.body}>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={`Drop ${place + 1}, ${name}`}
          onPress={() => onOpen(drop.id)}
          style={({ pressed }) => [styles.texts, pressed && { opacity: 0.6 }]}
        >
          <View style={styles.line}>
            <NameLine name={name} number={drop.order_no} />
            <Text style={[styles.amount, !cash && styles.paid]}>
              {cash ? wholeRupees(cash) : drop.isCredit ? 'Udhaar' : 'Paid'}
            </Text>
          </View>
          {!!drop.delivery_address && (
            <Text numberOfLines={1} style={styles.address}>
              {drop.delivery_address}
            </Text>
          )}
          <Text numberOfLines={1} style={[styles.status, { color: status.color }]}>
            {status.short}
          </Text>
        </Pressable>
        <View style={styles.steps}>
          {steps.map((step) => (
            <IconButton key={step.icon} size={STEP} background="transparent" {...step} />
          ))}
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 12 },
  body: { flex: 1, paddingTop: 10 },
  texts: { gap: 1 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  amount: { ...type.amount, color: colors.text },
  paid: { ...type.labelStrong, color: colors.success },
  address: { ...type.label, color: colors.textMuted },
  // As high as the buttons beside it.
  status: { marginRight: 3 * STEP, ...type.tag, lineHeight: STEP },
  steps: { position: 'absolute', right: 0, bottom: 0, flexDirection: 'row' },
});
