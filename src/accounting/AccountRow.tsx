import { Pressable, StyleSheet } from 'react-native';
import { Icon } from '../foundation/kit/Icon';
import { Text } from '../foundation/kit/Text';
import { colors, radius, type } from '../foundation/look/tokens';
import { haptics } from '../platform/haptics';
import { signedRupees } from './cashbook';

type Props = { icon: 'cash' | 'bank'; name: string; balance: number; on: boolean; onPress: () => void };

/** A row for the cash drawer or a bank account, with its balance. */
export const AccountRow = ({ icon, name, balance, on, onPress }: Props) => (
  <Pressable
    accessibilityRole="button"
    aria-pressed={on}
    onPress={() => {
      haptics.selection();
      onPress();
    }}
    style={({ pressed }) => [styles.row, (on || pressed) && { backgroundColor: colors.primarySoft }]}
  >
    <Icon set="mci" name={icon} size={20} color={on ? colors.primary : colors.textMuted} />
    <Text numberOfLines={2} style={[styles.name, on && type.strong]}>
      {name}
    </Text>
    <Text style={styles.balance}>{signedRupees(balance)}</Text>
  </Pressable>
);

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 46,
    marginHorizontal: -6,
    paddingHorizontal: 10,
    paddingVertical: 5,
    borderRadius: radius.field,
  },
  name: { flex: 1, ...type.name, color: colors.text },
  balance: { ...type.amount, color: colors.text },
});
