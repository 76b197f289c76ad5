import { StyleSheet, View } from 'react-native';
import { Pill } from '../../foundation/kit/Pill';
import { ScrollRow } from '../../foundation/kit/ScrollRow';
import { colors, SCREEN_X } from '../../foundation/look/tokens';
import type { BoardCounts, BoardFilter, OrderStatusFilter } from './boardRules';

type Props = {
  /** Null until the orders have loaded. */
  counts: BoardCounts | null;
  filter: BoardFilter;
  onFilter: (change: Partial<BoardFilter>) => void;
  rush: boolean;
  /** Whether the shop's own riders deliver in time slots only. */
  slotsOnly: boolean;
  onOpenSwitches: () => void;
};

const COLORS: Partial<Record<OrderStatusFilter, string>> = {
  pending: colors.danger,
  delivered: colors.success,
};

/** The filter pills above the board, and the one that opens the rush controls. */
export function BoardPills({ counts, filter, onFilter, rush, slotsOnly, onOpenSwitches }: Props) {
  const { bucket, channel, onlyMine } = filter;
  const buckets: [OrderStatusFilter, string, (keyof BoardCounts)?][] = [
    ['active', '🔥 Active', 'active'],
    ['bookings', '📅 Pre-Bookings'],
    ['pending', 'Pending', 'pending'],
    ['preparing', '👨‍🍳 Preparing', 'preparing'],
    ['ready', '📦 Ready', 'ready'],
    ['out_for_delivery', '🚚 Out', 'out'],
    ['delivered', '✅ Delivered', 'delivered'],
  ];
  const counted = (text: string, number?: keyof BoardCounts): string =>
    counts && number ? `${text} (${counts[number]})` : text;
  const channels = [
    ['website', '🌐 Website'],
    ['whatsapp', '💬 WhatsApp'],
    ['pos', '📟 POS'],
  ] as const;
  return (
    <ScrollRow style={styles.strip} contentContainerStyle={styles.row}>
      <Pill
        text={rush ? '⚡ Rush: ON' : slotsOnly ? '🗓️ Slots Only' : '⚡ Rush Controls'}
        on={rush || slotsOnly}
        color={rush || slotsOnly ? colors.warning : undefined}
        onPress={onOpenSwitches}
      />
      <Pill
        text={counted('👤 My Packed', 'mine')}
        on={onlyMine}
        onPress={() => onFilter({ onlyMine: !onlyMine })}
      />
      {buckets.map(([key, text, number]) => (
        <Pill
          key={key}
          text={counted(text, number)}
          icon={key === 'pending' ? 'alert-circle' : undefined}
          on={bucket === key}
          // The "Pending" pill stays coloured under other filters as long as there are pending orders.
          color={bucket === key || (key === 'pending' && counts?.pending) ? COLORS[key] : undefined}
          onPress={() => onFilter({ bucket: key })}
        />
      ))}
      <View style={styles.divider} />
      {channels.map(([key, text]) => (
        <Pill
          key={key}
          text={text}
          on={channel === key}
          onPress={() => onFilter({ channel: channel === key ? 'all' : key })}
        />
      ))}
    </ScrollRow>
  );
}

const styles = StyleSheet.create({
  strip: { borderBottomWidth: 1, borderBottomColor: colors.border, backgroundColor: colors.surface },
  row: { alignItems: 'center', gap: 6, paddingHorizontal: SCREEN_X, paddingBottom: 9 },
  divider: { width: 1, height: 24, marginHorizontal: 3, backgroundColor: colors.border },
});
