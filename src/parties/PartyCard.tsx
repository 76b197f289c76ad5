import { memo } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { listRow } from '../foundation/look/formStyles';
import { Monogram } from '../foundation/kit/Monogram';
import { Text } from '../foundation/kit/Text';
import { isTablet } from '../foundation/look/tablet';
import { colors, radius, type } from '../foundation/look/tokens';
import { contactLine, partyBalanceText } from './balance';
import type { Party } from './partyRecords';
import { initialsOf } from './partyRows';

/** Avatar colours. They have no meaning and only help to tell parties apart. */
const AVATAR_COLORS = [
  '#2563eb',
  '#7c3aed',
  '#0d9488',
  '#dc2626',
  '#d97706',
  '#059669',
  '#db2777',
  '#4f46e5',
  '#0284c7',
  '#65a30d',
];

const AVATAR_SIZE = isTablet ? 52 : 42;

type Props = { party: Party; onOpen: (party: Party) => void };

/** One customer or supplier in the list, with the balance. */
export const PartyCard = memo(function PartyCard({ party, onOpen }: Props) {
  const { id, name, partyType, gstin, promiseDate } = party;
  const { amount, caption, tone } = partyBalanceText(party);
  const tag = partyType === 'supplier' ? 'Supplier' : gstin && 'GST';
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${name}, ${caption} ${amount}`}
      onPress={() => onOpen(party)}
      style={({ pressed }) => [listRow, pressed && styles.pressed]}
    >
      <Monogram
        letters={initialsOf(name)}
        size={AVATAR_SIZE}
        color={AVATAR_COLORS[Math.abs(id || name.length) % AVATAR_COLORS.length]}
      />
      <View style={styles.words}>
        <View style={styles.line}>
          <Text numberOfLines={1} style={styles.name}>
            {name}
          </Text>
          {!!tag && <Text style={styles.tag}>{tag}</Text>}
          {!!promiseDate && <Text style={[styles.tag, styles.promise]}>Promise</Text>}
        </View>
        <Text numberOfLines={1} style={styles.contact}>
          {contactLine(party)}
        </Text>
      </View>
      <View style={styles.right}>
        <Text style={[styles.amount, { color: tone }]}>{amount}</Text>
        <Text style={[styles.caption, { color: tone }]}>{caption}</Text>
      </View>
    </Pressable>
  );
});

const styles = StyleSheet.create({
  pressed: { backgroundColor: colors.surfaceMuted },
  words: { flex: 1, gap: 1 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  name: { flexShrink: 1, ...type.name, color: colors.text },
  tag: {
    flexShrink: 0,
    paddingHorizontal: 6,
    borderRadius: radius.xs,
    overflow: 'hidden',
    ...type.badge,
    color: colors.textSecondary,
    backgroundColor: colors.surfaceMuted,
  },
  promise: { color: colors.warningStrong, backgroundColor: colors.warningSoft },
  contact: { ...type.label, color: colors.textMuted },
  right: { alignItems: 'flex-end' },
  amount: type.amount,
  caption: type.label,
});
