import { StyleSheet, View } from 'react-native';
import { colors, tabularDigits, type } from '../look/tokens';
import { Text } from './Text';

type Props = {
  label: string;
  value: string;
  tone?: string;
  /** The row is the total of those above it. */
  isLast?: boolean;
};

/** One line of a bill's sum: a label and an amount. */
export const SumRow = ({ label, value, tone = colors.text, isLast = false }: Props) => (
  <View style={[styles.row, isLast && styles.last]}>
    <Text style={[styles.label, isLast && styles.strong]}>{label}</Text>
    <Text style={[styles.value, { color: tone }, isLast && styles.large]}>{value}</Text>
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'baseline', gap: 12, paddingVertical: 4 },
  last: { marginTop: 6, paddingTop: 10, borderTopWidth: 1, borderTopColor: colors.border },
  label: { flex: 1, ...type.textSmall, color: colors.textSecondary },
  strong: { ...type.strong, color: colors.text },
  value: { ...tabularDigits, ...type.name },
  large: type.total,
});
