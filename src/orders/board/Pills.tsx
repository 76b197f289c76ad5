import { useContext } from 'react';
import { StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { radius, type } from '../../foundation/look/tokens';
import type { Order } from '../../foundation/records/orderRecords';
import { BoardTimeContext } from './BoardTimeContext';
import { type CardPill, orderCardPills } from './cardPills';

const PILL_SIZE = type.badge.fontSize;

/** The status pills on an order card. */
export const Pills = ({ order, rush }: { order: Order; rush: boolean }) =>
  orderCardPills(order, rush, useContext(BoardTimeContext)).map((pill) => (
    <StatusPill key={pill.text} {...pill} />
  ));

const StatusPill = ({ text, icon, set, color, iconColor = color, ground }: CardPill) => (
  <View style={[styles.pill, { backgroundColor: ground }]}>
    {icon && <Icon name={icon} set={set} size={PILL_SIZE} color={iconColor} />}
    <Text numberOfLines={1} style={[styles.pillText, { color }]}>
      {text}
    </Text>
  </View>
);

const styles = StyleSheet.create({
  pill: {
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 6,
    borderRadius: radius.xs,
  },
  pillText: { flexShrink: 1, ...type.badge, lineHeight: 20 },
});
