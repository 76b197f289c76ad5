import { Pressable, StyleSheet, View } from 'react-native';
import { pill, pillText, pillTextOn } from '../../foundation/look/formStyles';
import { Icon } from '../../foundation/kit/Icon';
import { ScrollRow } from '../../foundation/kit/ScrollRow';
import { Text } from '../../foundation/kit/Text';
import { colors, SCREEN_X, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import type { BoardCounts, BoardFilter, Bucket } from './boardRules';

type Props = {
  /** None until the orders are known. */
  counts: BoardCounts | null;
  filter: BoardFilter;
  onFilter: (change: Partial<BoardFilter>) => void;
  rush: boolean;
  /** Own riders deliver by slots only. */
  slotsOnly: boolean;
  onOpenSwitches: () => void;
};

const AMBER = colors.warning;

/** Everything by which the board can be narrowed down. */
export function BoardPills({ counts, filter, onFilter, rush, slotsOnly, onOpenSwitches }: Props) {
  const { bucket, channel, onlyMine } = filter;
  const buckets: [Bucket, string, (keyof BoardCounts)?][] = [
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
      <BoardPill
        text={rush ? '⚡ Rush: ON' : slotsOnly ? '🗓️ Slots Only' : '⚡ Rush Controls'}
        on={rush || slotsOnly}
        color={AMBER}
        onPress={onOpenSwitches}
      />
      <BoardPill
        text={counted('👤 My Packed', 'mine')}
        on={onlyMine}
        onPress={() => onFilter({ onlyMine: !onlyMine })}
      />
      {buckets.map(([key, text, number]) => (
        <BoardPill
          key={key}
          text={counted(text, number)}
          icon={key === 'pending' ? 'alert-circle' : undefined}
          on={bucket === key}
          color={key === 'pending' ? colors.danger : key === 'delivered' ? colors.success : undefined}
          calls={key === 'pending' && !!counts?.pending}
          onPress={() => onFilter({ bucket: key })}
        />
      ))}
      <View style={styles.divider} />
      {channels.map(([key, text]) => (
        <BoardPill
          key={key}
          text={text}
          on={channel === key}
          onPress={() => onFilter({ channel: channel === key ? 'all' : key })}
        />
      ))}
    </ScrollRow>
  );
}

type PillProps = {
  text: string;
  icon?: string;
  on: boolean;
  color?: string;
  /** Wants to be seen also while it is not chosen. */
  calls?: boolean;
  onPress: () => void;
};

function BoardPill({ text, icon, on, color = colors.primary, calls = false, onPress }: PillProps) {
  const ink = on ? colors.white : calls ? color : colors.textSecondary;
  return (
    <Pressable
      accessibilityRole="button"
      aria-selected={on}
      aria-pressed={on}
      hitSlop={{ top: 4, bottom: 4 }}
      onPress={() => {
        haptics.light();
        onPress();
      }}
      style={[
        pill,
        styles.pill,
        calls && { backgroundColor: `${color}14`, borderColor: `${color}66` },
        on && { backgroundColor: color, borderColor: color },
      ]}
    >
      {icon && <Icon name={icon} size={14} color={ink} />}
      <Text style={[pillText, on && pillTextOn, calls && styles.calls, { color: ink }]}>{text}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  strip: { borderBottomWidth: 1, borderBottomColor: colors.border, backgroundColor: colors.surface },
  row: { alignItems: 'center', gap: 6, paddingHorizontal: SCREEN_X, paddingBottom: 9 },
  pill: { height: 36, paddingHorizontal: 12 },
  calls: type.strong,
  divider: { width: 1, height: 24, marginHorizontal: 3, backgroundColor: colors.border },
});
