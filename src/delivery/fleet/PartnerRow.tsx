import { memo } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, SCREEN_X, type } from '../../foundation/look/tokens';
import { STATUS_COLORS } from './fleetLook';
import type { FleetPartner } from './fleetPartners';
import { Initials } from './Initials';

type Props = {
  partner: FleetPartner;
  isSelected: boolean;
  onPress: (partner: FleetPartner) => void;
};

const wordOf = ({ status, freshness }: FleetPartner): string =>
  ({ delivering: 'Delivering', standby: 'Live', offline: freshness === 'stale' ? 'Last seen' : 'Offline' })[
    status
  ];

export const PartnerRow = memo(function PartnerRow({ partner, isSelected, onPress }: Props) {
  const { name, color, status, freshness, orders, ago } = partner;
  const tone = STATUS_COLORS[status];
  const work = orders.length ? orders.map(({ id }) => `#${id}`).join(' ') : 'No active delivery';
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${name}, ${wordOf(partner)}`}
      aria-selected={isSelected}
      onPress={() => onPress(partner)}
      style={({ pressed }) => [styles.row, isSelected && styles.selected, pressed && { opacity: 0.6 }]}
    >
      <Initials name={name} color={color} isFaint={freshness !== 'live'} />
      <View style={styles.texts}>
        <View style={styles.line}>
          <Text numberOfLines={1} style={styles.name}>
            {name}
          </Text>
          <View style={[styles.dot, { backgroundColor: tone }]} />
          <Text style={[styles.status, { color: tone }]}>{wordOf(partner)}</Text>
        </View>
        <Text numberOfLines={2} style={styles.work}>{`${work} · ${ago}`}</Text>
      </View>
      <Icon name="chevron-right" size={18} color={colors.textFaint} />
    </Pressable>
  );
});

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 60,
    paddingHorizontal: SCREEN_X,
    paddingVertical: 8,
    borderBottomWidth: 1,
    borderBottomColor: colors.borderLight,
  },
  selected: { backgroundColor: colors.primarySoft },
  texts: { flex: 1, gap: 2 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  name: { flexShrink: 1, ...type.name, color: colors.text },
  dot: { width: 8, height: 8, borderRadius: 4 },
  status: type.tag,
  work: { ...type.label, color: colors.textMuted },
});
