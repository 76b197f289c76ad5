import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Text } from '../../foundation/kit/Text';
import { colors, tabularDigits, type } from '../../foundation/look/tokens';

type Props = {
  /** Shown before the title, for example a date. */
  mark?: ReactNode;
  title: string;
  /** Empty lines are left out. */
  lines: (string | false)[];
  amount?: string;
  tone?: string;
  /** Shown below the amount. */
  children?: ReactNode;
};

/** An entry of a salary account. */
export const SalaryRow = ({ mark, title, lines, amount, tone = colors.text, children }: Props) => (
  <View style={styles.row}>
    {mark}
    <View style={styles.texts}>
      <Text numberOfLines={2} style={styles.title}>
        {title}
      </Text>
      {lines.map(
        (line) =>
          !!line && (
            <Text key={line} style={styles.line}>
              {line}
            </Text>
          ),
      )}
    </View>
    <View style={styles.end}>
      {!!amount && <Text style={[styles.amount, { color: tone }]}>{amount}</Text>}
      {children}
    </View>
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 11 },
  texts: { flex: 1, gap: 1 },
  title: { ...type.name, color: colors.text },
  line: { ...tabularDigits, ...type.label, color: colors.textMuted },
  end: { alignItems: 'flex-end', gap: 4 },
  amount: type.amount,
});
