import { memo } from 'react';
import { StyleSheet } from 'react-native';
import { Text } from '../../foundation/kit/Text';
import { joinWithDots } from '../../foundation/texts/text';
import { colors, radius, tabularDigits, type } from '../../foundation/look/tokens';
import type { Order } from '../../foundation/records/orderRecords';
import { MapMarker } from '../../platform/MapView';
import { inkOn, readableStatus } from './fleetLook';
import { orderPosition } from './fleetPartners';

type Props = {
  order: Order;
  color: string;
  /** Another rider is selected. */
  isDimmed: boolean;
};

/** The map marker for an order's address. */
export const StopPin = memo(function StopPin({ order, color, isDimmed }: Props) {
  const door = orderPosition(order);
  if (!door) return null;
  const { id, customer_name, status, delivery_address } = order;
  return (
    <MapMarker
      at={door}
      title={joinWithDots(`Order #${id}`, customer_name)}
      text={joinWithDots(readableStatus(status), delivery_address)}
      level={5}
      opacity={isDimmed ? 0.7 : 1}
      drawingKey={`${id} ${color}`}
    >
      <Text style={[styles.pill, { backgroundColor: color, color: inkOn(color) }]}>#{id}</Text>
    </MapMarker>
  );
});

const styles = StyleSheet.create({
  pill: {
    ...tabularDigits,
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderWidth: 1.5,
    borderColor: colors.white,
    borderRadius: radius.lg,
    ...type.badge,
  },
});
