import { Pressable, StyleSheet, View } from 'react-native';
import { rupees } from '../texts/amounts';
import { colors, type } from '../look/tokens';
import { Text } from './Text';

type Props = {
  title: string;
  sub: string;
  meta?: string;
  amount: number;
  tone?: string;
  /** The state of the payment or bill, shown below the amount. */
  status?: { text: string; tone: string };
  onPress?: () => void;
  onLongPress?: () => void;
};

/** One payment, bill or expense in a panel. */
export function TxRow({ title, sub, meta, amount, tone = colors.text, status, onPress, onLongPress }: Props) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      onLongPress={onLongPress}
      style={({ pressed }) => [styles.row, pressed && { backgroundColor: colors.surfaceSoft }]}
    >
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.title}>
          {title}
        </Text>
        <Text numberOfLines={1} style={styles.sub}>
          {sub}
        </Text>
        {!!meta && (
          <Text numberOfLines={1} style={styles.meta}>
            {meta}
          </Text>
        )}
      </View>
      <View style={styles.figures}>
        <Text style={[styles.amount, { color: tone }]}>{rupees(amount)}</Text>
        {status && <Text style={[styles.status, { color: status.tone }]}>{status.text}</Text>}
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingVertical: 11,
  },
  texts: { flex: 1, gap: 1 },
  title: { ...type.name, color: colors.text },
  sub: { ...type.label, color: colors.textMuted },
  meta: { ...type.caption, color: colors.textMuted },
  figures: { flexShrink: 1, alignItems: 'flex-end', gap: 2 },
  amount: type.amount,
  status: { ...type.tag, textAlign: 'right' },
});
