import { Pressable, StyleSheet, View } from 'react-native';
import { panel } from '../foundation/formStyles';
import { Icon } from '../foundation/kit/Icon';
import { Text } from '../foundation/kit/Text';
import { colors, evenDigits, fonts } from '../foundation/tokens';
import { AMBER } from './amber';
import { balanceText } from './balanceText';
import type { PurchaseParty } from './purchaseRecords';

type Props = {
  party: PurchaseParty | undefined;
  /** The name on a scanned bill, whose supplier nobody knows. */
  scannedName: string | undefined;
  onPress: () => void;
};

/** Says whom a bill is from, and opens the list to choose from. */
export function SupplierPanel({ party, scannedName, onPress }: Props) {
  const name = party?.name ?? scannedName ?? 'Tap to pick';
  const balance = party && balanceText(party.balance);
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`Supplier: ${name}`}
      onPress={onPress}
      style={({ pressed }) => [panel, styles.panel, pressed && { backgroundColor: colors.surfaceSoft }]}
    >
      <Icon name="truck" size={20} color={party ? colors.primary : colors.textFaint} />
      <View style={styles.words}>
        <Text style={styles.label}>Supplier</Text>
        <Text numberOfLines={2} style={[styles.name, !party && { color: colors.textMuted }]}>
          {name}
        </Text>
        {balance ? (
          <Text style={[styles.note, { color: balance.tone }]}>{balance.text}</Text>
        ) : (
          scannedName && <Text style={[styles.note, { color: AMBER }]}>Not on your list — tap to add</Text>
        )}
      </View>
      <Icon name="chevron-right" size={18} color={colors.textMuted} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  panel: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 14, paddingVertical: 10 },
  words: { flex: 1, gap: 1 },
  label: { fontFamily: fonts.bodyMedium, fontSize: 12, lineHeight: 16, color: colors.textMuted },
  name: { fontFamily: fonts.bodyBold, fontSize: 15, lineHeight: 21, color: colors.text },
  note: { ...evenDigits, fontFamily: fonts.bodySemi, fontSize: 12.5, lineHeight: 18 },
});
