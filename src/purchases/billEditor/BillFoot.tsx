import { StyleSheet, View } from 'react-native';
import { BigButton } from '../../foundation/kit/BigButton';
import { FitText } from '../../foundation/kit/FitText';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { colors, type } from '../../foundation/look/tokens';
import type { EnteredBill } from './enteredBill';

type Props = { bill: EnteredBill; saving: boolean; onSave: () => void };

function captionOf({ toPay, paidNow, payMode, lockedPayment, allocated }: EnteredBill): string {
  if (toPay > 0 && paidNow > 0) return `Paying ${rupees(paidNow)}`;
  return payMode !== 'Credit' || lockedPayment || allocated ? 'Total' : 'On Udhaar';
}

/** The footer with the bill's total and the save button. */
export const BillFoot = ({ bill, saving, onSave }: Props) => (
  <View style={styles.foot}>
    <View style={styles.sum}>
      <Text numberOfLines={1} style={styles.caption}>
        {captionOf(bill)}
      </Text>
      <FitText text={rupees(bill.totals.total)} size={22} style={styles.total} />
    </View>
    <BigButton
      icon="check"
      text={bill.purchaseId ? 'Update Bill' : 'Save Bill'}
      busy={saving}
      // Only dimmed, not disabled: pressing it tells what is missing.
      style={[styles.save, !bill.lines.length && styles.dim]}
      onPress={onSave}
    />
  </View>
);

const styles = StyleSheet.create({
  foot: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  sum: { flex: 1 },
  caption: { ...type.label, color: colors.textMuted },
  total: { ...type.strongFigure, color: colors.text },
  save: { flex: 1.2 },
  dim: { opacity: 0.55 },
});
