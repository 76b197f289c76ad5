import { Pressable, StyleSheet, View } from 'react-native';
import { ignoreStrayTaps, useLayoutShiftOnUnmount } from '../foundation/kit/strayTaps';
import { Icon } from '../foundation/kit/Icon';
import { Text } from '../foundation/kit/Text';
import { wholeRupees } from '../foundation/texts/amounts';
import { weekdayLabel } from '../foundation/texts/time';
import { colors, type } from '../foundation/look/tokens';
import { giftReceiver, type Order } from '../foundation/records/orderRecords';
import { isForLaterDay, needsMapPin, paymentLabel, paymentText, scheduledTimeOf } from '../orders/orderFacts';
import { DISPATCH_TONE } from './pinStatus';
import { RouteMark } from './RouteMark';
import { StopLines } from './StopLines';
import { lookupTable } from '../foundation/texts/lookupTable';
import { useToday } from '../foundation/data/useToday';

const STATUSES: Partial<Record<Order['status'], { text: string; color: string }>> = lookupTable({
  ready: { text: 'Ready', color: DISPATCH_TONE.ok },
  preparing: { text: 'Packing', color: DISPATCH_TONE.warn },
  confirmed: { text: 'Confirmed', color: colors.textMuted },
});

/** An order without a rider. A tap adds it to the route. */
export function WaitingOrder({ order, onAdd }: { order: Order; onAdd: (orders: Order[]) => void }) {
  useLayoutShiftOnUnmount();
  const { order_no, id, customer_name, delivery_slot_label } = order;
  const receiver = giftReceiver(order, 'Gift');
  const name = receiver ? `${receiver.name} (gift)` : customer_name;
  const number = order_no || `#${id}`;
  const status = STATUSES[order.status];
  const pinned = !needsMapPin(order);
  const due = scheduledTimeOf(order);
  const today = useToday();
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`Add ${name}, ${number}`}
      onPress={ignoreStrayTaps(() => onAdd([order]))}
      style={({ pressed }) => [styles.row, pressed && { opacity: 0.6 }]}
    >
      <RouteMark color={colors.primarySoft}>
        <Icon name="plus" size={15} color={colors.primary} />
      </RouteMark>
      <View style={styles.texts}>
        <StopLines
          name={name}
          number={number}
          amount={wholeRupees(order.total_amount)}
          address={order.delivery_address || 'No address on the order'}
        />
        <View style={styles.line}>
          <Text numberOfLines={2} style={styles.about}>
            <Text style={{ color: status?.color }}>{status?.text}</Text>
            {!!due && (
              <Text style={isForLaterDay(order, today) && styles.later}>{` · ${weekdayLabel(due)}`}</Text>
            )}
            {!!delivery_slot_label && ` · ${delivery_slot_label}`}
            {' · '}
            <Text style={{ color: pinned ? DISPATCH_TONE.ok : DISPATCH_TONE.bad }}>
              {pinned ? 'Pin' : 'No pin'}
            </Text>
          </Text>
          <Text style={[styles.paid, paymentLabel(order) === 'PREPAID' && { color: DISPATCH_TONE.ok }]}>
            {paymentText(order)}
          </Text>
        </View>
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 12, paddingBottom: 10 },
  texts: { flex: 1, gap: 1, paddingTop: 10 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  about: { flex: 1, ...type.tag, color: colors.textMuted },
  later: { color: DISPATCH_TONE.bad },
  paid: { ...type.tag, color: colors.textSecondary },
});
