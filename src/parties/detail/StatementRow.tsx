import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { type FeatherName, Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { joinWithDots } from '../../foundation/texts/text';
import { colors, radius, tabularDigits, type } from '../../foundation/look/tokens';

type Props = {
  icon: FeatherName;
  title: string;
  /** Joined with dots; empty texts are left out. */
  sub: string[];
  /** Text at the right, usually an amount. */
  amount?: string;
  tone?: string;
  /** Shown below the amount. */
  due?: { text: string; tone: string };
  children?: ReactNode;
  /** Makes the row pressable, with an arrow. Null leaves the arrow's space empty, to align with pressable rows. */
  onPress?: (() => void) | null;
};

/** One line of a party's statement. */
export function StatementRow({
  icon,
  title,
  sub,
  amount,
  tone = colors.text,
  due,
  children,
  onPress,
}: Props) {
  const second = joinWithDots(...sub);
  const row = (
    <>
      <View style={styles.icon}>
        <Icon name={icon} size={16} color={colors.textSecondary} />
      </View>
      <View style={styles.words}>
        <Text numberOfLines={1} style={styles.title}>
          {title}
        </Text>
        {!!second && (
          <Text numberOfLines={2} style={styles.sub}>
            {second}
          </Text>
        )}
      </View>
      <View style={styles.right}>
        {!!amount && <Text style={[styles.amount, { color: tone }]}>{amount}</Text>}
        {due && <Text style={[styles.due, { color: due.tone }]}>{due.text}</Text>}
        {children}
      </View>
    </>
  );
  if (!onPress) return <View style={[styles.row, onPress === null && styles.arrowless]}>{row}</View>;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={[title, amount, due?.text].filter(Boolean).join(', ')}
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      {row}
      <Icon name="chevron-right" size={16} color={colors.textFaint} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingVertical: 11 },
  // The width of the arrow and its gap, so that all amounts are aligned.
  arrowless: { paddingRight: 26 },
  pressed: { opacity: 0.6 },
  icon: {
    width: 34,
    height: 34,
    borderRadius: radius.field,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.surfaceMuted,
  },
  words: { flex: 1, gap: 1 },
  title: { ...type.name, color: colors.text },
  sub: { ...type.label, color: colors.textMuted },
  right: { alignItems: 'flex-end', maxWidth: '45%' },
  amount: type.amount,
  due: { ...tabularDigits, ...type.tag },
});
