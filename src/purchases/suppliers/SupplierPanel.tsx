import { Pressable, StyleSheet, View } from 'react-native';
import { panel } from '../../foundation/look/formStyles';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, tabularDigits, type } from '../../foundation/look/tokens';
import type { PurchaseParty } from '../purchaseRecords';
import { balanceText } from './balanceText';

type Props = {
  /** Empty while no supplier is chosen. */
  name: string;
  party: Pick<PurchaseParty, 'balance' | 'isSupplier'> | undefined;
  /** The supplier named on a scanned bill, if the list does not contain him yet. */
  scannedName: string | undefined;
  onPress: () => void;
};

/** Shows the supplier of a bill. Pressing it opens the list of suppliers. */
export function SupplierPanel({ name, party, scannedName, onPress }: Props) {
  const shown = name || scannedName || 'Tap to pick';
  const balance = party && balanceText(party);
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`Supplier: ${shown}`}
      onPress={onPress}
      style={({ pressed }) => [panel, styles.panel, pressed && { backgroundColor: colors.surfaceSoft }]}
    >
      <Icon name="truck" size={20} color={name ? colors.primary : colors.textFaint} />
      <View style={styles.words}>
        <Text style={styles.label}>Supplier</Text>
        <Text numberOfLines={2} style={[styles.name, !name && { color: colors.textMuted }]}>
          {shown}
        </Text>
        {balance && <Text style={[styles.note, { color: balance.tone }]}>{balance.text}</Text>}
        {!name && !!scannedName && (
          <Text style={[styles.note, { color: colors.warningStrong }]}>Not on your list — tap to add</Text>
        )}
      </View>
      <Icon name="chevron-right" size={18} color={colors.textMuted} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  panel: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 14, paddingVertical: 10 },
  words: { flex: 1, gap: 1 },
  label: { ...type.label, color: colors.textMuted },
  name: { ...type.heading, color: colors.text },
  note: { ...tabularDigits, ...type.tag },
});
