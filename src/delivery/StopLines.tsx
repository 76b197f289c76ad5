import { StyleSheet, View } from 'react-native';
import { Text } from '../foundation/kit/Text';
import { colors, type } from '../foundation/look/tokens';

type Props = {
  name: string;
  /** The order's number. */
  number?: string;
  amount: string;
  /** Nothing is left to collect. */
  isPaid?: boolean;
  address: string;
};

/**
 * Two lines about a stop: name, order number and amount, then the address. If the first line is too long, only the
 * name is cut off.
 */
export const StopLines = ({ name, number, amount, isPaid = false, address }: Props) => (
  <>
    <View style={styles.line}>
      <Text numberOfLines={1} style={styles.name}>
        {name}
      </Text>
      <Text style={styles.number}>{number}</Text>
      <Text style={[styles.amount, isPaid && styles.paid]}>{amount}</Text>
    </View>
    {!!address && (
      <Text numberOfLines={1} style={styles.address}>
        {address}
      </Text>
    )}
  </>
);

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'baseline', gap: 6 },
  name: { flexShrink: 1, ...type.name, color: colors.text },
  number: { flexGrow: 1, ...type.label, color: colors.textMuted },
  amount: { ...type.amount, color: colors.text },
  paid: { ...type.labelStrong, color: colors.success },
  address: { ...type.label, color: colors.textMuted },
});
