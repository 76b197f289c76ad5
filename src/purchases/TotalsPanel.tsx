import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Panel } from '../foundation/kit/Panel';
import { Text } from '../foundation/kit/Text';
import { rupees } from '../foundation/labels';
import { colors, evenDigits, fonts } from '../foundation/tokens';
import { AmountField } from './AmountField';
import type { EnteredBill, Entries } from './enteredBill';

type Props = { bill: EnteredBill; onEnter: (entries: Entries) => void };

const signed = (amount: number): string => `${amount < 0 ? '−' : '+'} ${rupees(Math.abs(amount))}`;

/** What a bill comes to. */
export function TotalsPanel({ bill, onEnter }: Props) {
  const { nonGst, taxMode, freight, freightGst, discount, totals } = bill;
  const isTaxedFreight = freightGst > 0 && !nonGst;
  return (
    <Panel style={styles.panel}>
      <Row label={nonGst || taxMode === 'without' ? 'Items (before GST)' : 'Items (taxable value)'}>
        {rupees(totals.subtotal)}
      </Row>
      {!nonGst && <Row label="GST">{rupees(totals.tax)}</Row>}
      <Row label={isTaxedFreight ? `Freight / Hamali (+${freightGst}% GST)` : 'Freight / Hamali'}>
        <Entry label="Freight" value={freight} onChange={(text) => onEnter({ freight: text })} />
      </Row>
      <Row label="Discount">
        <Entry label="Discount" value={discount} onChange={(text) => onEnter({ discount: text })} />
      </Row>
      {totals.tds > 0 && <Row label="TDS">{signed(-totals.tds)}</Row>}
      {Math.abs(totals.roundOff) >= 0.01 && <Row label="Round Off">{signed(totals.roundOff)}</Row>}
      <View style={styles.total}>
        <Text style={styles.totalText}>Bill Total</Text>
        <Text style={[styles.totalText, evenDigits]}>{rupees(totals.total)}</Text>
      </View>
    </Panel>
  );
}

const Row = ({ label, children }: { label: string; children: ReactNode }) => (
  <View style={styles.row}>
    <Text style={styles.label}>{label}</Text>
    {typeof children === 'string' ? <Text style={styles.amount}>{children}</Text> : children}
  </View>
);

const Entry = (field: { label: string; value: string; onChange: (text: string) => void }) => (
  <View style={styles.entry}>
    <AmountField {...field} />
  </View>
);

const styles = StyleSheet.create({
  panel: { gap: 8 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 26 },
  label: { flex: 1, fontFamily: fonts.bodyMedium, fontSize: 13.5, color: colors.textSecondary },
  amount: { ...evenDigits, fontFamily: fonts.display, fontSize: 14.5, color: colors.text },
  entry: { width: 120 },
  total: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    paddingTop: 10,
    borderTopWidth: 1,
    borderTopColor: colors.border,
  },
  totalText: { fontFamily: fonts.displayBold, fontSize: 16.5, color: colors.text },
});
