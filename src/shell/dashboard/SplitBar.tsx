import { StyleSheet, View } from 'react-native';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { colors, spacing, type } from '../../foundation/look/tokens';
import { percentShares } from './homeRules';

type Part = { label: string; value: number; color: string };

/** A bar that is divided by the shares of its parts, with the amount and percentage of each part below it. */
export function SplitBar({ parts }: { parts: Part[] }) {
  const shares = percentShares(parts.map(({ value }) => value));
  return (
    <View style={styles.all}>
      <View style={styles.bar}>
        {parts.map(
          ({ label, value, color }) =>
            value > 0 && <View key={label} style={{ flex: value, backgroundColor: color }} />,
        )}
      </View>
      {parts.map(({ label, value, color }, position) => (
        <View key={label} style={styles.entry}>
          <View style={[styles.dot, { backgroundColor: color }]} />
          <Text style={styles.label}>{label}</Text>
          <Text style={styles.value}>{rupees(value)}</Text>
          <Text style={styles.share}>{shares[position]}%</Text>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  all: { gap: 10 },
  bar: {
    flexDirection: 'row',
    gap: 2,
    height: 12,
    marginBottom: 2,
    borderRadius: 6,
    overflow: 'hidden',
    backgroundColor: colors.surfaceMuted,
  },
  entry: { flexDirection: 'row', alignItems: 'center', gap: spacing.sm },
  dot: { width: 9, height: 9, borderRadius: 5 },
  label: { flex: 1, ...type.textSmall, color: colors.textSecondary },
  value: { ...type.amount, color: colors.text },
  share: { width: 42, textAlign: 'right', ...type.qty, color: colors.textMuted },
});
