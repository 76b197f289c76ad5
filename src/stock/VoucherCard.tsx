import { Pressable, StyleSheet, View } from 'react-native';
import { panel } from '../foundation/look/formStyles';
import { Hint } from '../foundation/kit/Hint';
import { Icon } from '../foundation/kit/Icon';
import { Text } from '../foundation/kit/Text';
import { rupees } from '../foundation/texts/amounts';
import { colors, type } from '../foundation/look/tokens';
import type { TransferVoucher } from './godowns';

type Props = { voucher: TransferVoucher; onPress: () => void };

export function VoucherCard({ voucher, onPress }: Props) {
  const { no, from, to, at, status, staff, note, qty, value, lines } = voucher;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`Transfer ${no}`}
      onPress={onPress}
      style={({ pressed }) => [panel, styles.card, pressed && styles.pressed]}
    >
      <View style={styles.line}>
        <Text style={styles.no}>{no}</Text>
        <Text style={styles.status}>{status}</Text>
      </View>
      <View style={styles.line}>
        <Text numberOfLines={2} style={styles.place}>
          {from}
        </Text>
        <Icon name="arrow-right" size={18} color={colors.primary} />
        <Text numberOfLines={2} style={[styles.place, styles.to]}>
          {to}
        </Text>
      </View>
      <View style={styles.line}>
        <Text style={styles.small}>
          {at || 'Recent'}
          {!!staff && `\nBy: ${staff}`}
        </Text>
        <Text style={styles.qty}>
          {qty > 0 ? `${qty.toFixed(1)} Kg moved` : `${lines} items`}
          {value !== 0 && <Text style={styles.small}>{`\n${rupees(value)}`}</Text>}
        </Text>
      </View>
      {!!note && <Hint text={`Note: ${note}`} />}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  card: { gap: 8, marginTop: 12, padding: 14 },
  pressed: { backgroundColor: colors.surfaceSoft },
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 10 },
  no: { ...type.amount, color: colors.text },
  status: { ...type.tag, color: colors.successStrong },
  place: { flex: 1, ...type.heading, color: colors.text },
  to: { textAlign: 'right' },
  small: { ...type.label, color: colors.textMuted },
  qty: { ...type.amount, color: colors.text, textAlign: 'right' },
});
