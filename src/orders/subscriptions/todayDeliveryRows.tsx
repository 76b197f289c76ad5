import type { ReactElement } from 'react';
import { StyleSheet, View } from 'react-native';
import { groupBy } from '../../foundation/texts/groupBy';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { IconButton } from '../../foundation/kit/IconButton';
import { ROSE, VIOLET } from '../../foundation/kit/kitColors';
import { NoticeStrip } from '../../foundation/kit/NoticeStrip';
import { panelItems } from '../../foundation/kit/PageList';
import { rupees } from '../../foundation/texts/amounts';
import { colors, radius, SECTION_Y } from '../../foundation/look/tokens';
import type { OrderStatus } from '../../foundation/records/orderRecords';
import { CallButton, RecordLine, RecordRow } from '../RecordRow';
import { planPaymentLabel, unpackedOrders } from './plans';
import type { DispatchOrder } from './subscriptionsClient';
import { lookupTable } from '../../foundation/texts/lookupTable';

/** For orders that a rider has: a colour that is used neither for packing nor for finished orders. */
const CYAN = '#0891B2';

const STATUSES: Record<OrderStatus, { label: string; tone: string }> = lookupTable({
  pending: { label: 'Not Accepted', tone: colors.warning },
  confirmed: { label: 'Accepted', tone: colors.primary },
  preparing: { label: 'Packing', tone: colors.primary },
  ready: { label: 'Packed · Waiting Rider', tone: VIOLET },
  out_for_delivery: { label: 'On The Way', tone: CYAN },
  rider_arrived: { label: 'Rider Arrived', tone: CYAN },
  picked_up: { label: 'Picked Up', tone: colors.success },
  delivered: { label: 'Delivered', tone: colors.success },
  cancelled: { label: 'Cancelled', tone: ROSE },
});

/** Today's subscription orders by delivery slot. */
export function todayDeliveryRows(orders: DispatchOrder[], onOpen: () => void): ReactElement[] {
  if (!orders.length) return [<EmptyState key="none" icon="sun" text="No subscription deliveries today." />];
  const unpacked = unpackedOrders(orders).length;
  const slots = groupBy(orders, ({ slot }) => slot || 'ASAP');
  return [
    ...(unpacked
      ? [
          <View key="unpacked" style={styles.banner}>
            <NoticeStrip
              text={`${unpacked} order${unpacked > 1 ? 's' : ''} not packed yet. You get a reminder 1 hour before each slot.`}
            />
          </View>,
        ]
      : []),
    ...slots.flatMap(([slot, own]) =>
      panelItems(
        own.map((order) => <TodayOrder key={order.id} order={order} onOpen={onOpen} />),
        `${slot} (${own.length})`,
      ),
    ),
  ];
}

function TodayOrder({ order, onOpen }: { order: DispatchOrder; onOpen: () => void }) {
  const { id, customer_name: name, status } = order;
  const { label, tone } = STATUSES[status] ?? { label: status, tone: colors.textMuted };
  return (
    <RecordRow
      title={`#${id} ${name}`}
      amount={rupees(order.total)}
      side={
        <View style={styles.buttons}>
          <CallButton name={name} mobile={order.customer_mobile} />
          <IconButton icon="external-link" label={`Open order #${id}`} iconSize={16} onPress={onOpen} />
        </View>
      }
    >
      <RecordLine of={[order.items_summary || 'Items']} />
      <RecordLine
        of={[planPaymentLabel(order.payment_mode), order.payment_status || 'Pending', order.address]}
      />
      <RecordLine of={[label]} tone={tone} />
    </RecordRow>
  );
}

const styles = StyleSheet.create({
  banner: { marginTop: SECTION_Y, borderRadius: radius.sm, overflow: 'hidden' },
  buttons: { flexDirection: 'row', gap: 8 },
});
