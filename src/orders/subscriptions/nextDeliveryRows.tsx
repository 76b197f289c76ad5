import type { ReactElement } from 'react';
import { StyleSheet, View } from 'react-native';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { panelItems } from '../../foundation/kit/PageList';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { colors, type } from '../../foundation/look/tokens';
import { CallButton, RecordLine, RecordRow } from '../RecordRow';
import { countPacksNeeded, deliveriesByCustomer, deliveryDayText } from './plans';
import type { DispatchDay } from './subscriptionsClient';

/** The goods to prepare for the next delivery day, and the customers who get them. */
export function nextDeliveryRows({ due_next: due, next_date: date }: DispatchDay): ReactElement[] {
  const day = deliveryDayText(date);
  if (!due.length)
    return [<EmptyState key="none" icon="calendar" text={`No subscription deliveries on ${day}.`} />];
  const customers = deliveriesByCustomer(due);
  return [
    ...panelItems(
      [
        ...countPacksNeeded(due).map(({ goods, count }) => (
          <View key={goods} style={styles.pack}>
            <Text style={styles.goods}>{goods}</Text>
            <Text style={styles.count}>×{count}</Text>
          </View>
        )),
        <Text key="hint" style={styles.hint}>
          Orders are created automatically early in the morning; stock is checked then.
        </Text>,
      ],
      `Keep Ready For ${day}`,
    ),
    ...panelItems(
      customers.map(({ id, name, mobile, items, slot, total }) => (
        <RecordRow
          key={id}
          title={name}
          amount={rupees(total)}
          side={<CallButton name={name} mobile={mobile} />}
        >
          <RecordLine of={[items]} />
          <RecordLine of={[slot]} />
        </RecordRow>
      )),
      `Customers (${customers.length})`,
    ),
  ];
}

const styles = StyleSheet.create({
  pack: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 42, paddingVertical: 8 },
  goods: { flex: 1, ...type.text, color: colors.text },
  count: { ...type.price, color: colors.text },
  hint: { paddingVertical: 11, ...type.label, color: colors.textMuted },
});
