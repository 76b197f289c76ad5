import { StyleSheet, View } from 'react-native';
import { Panel } from '../../foundation/kit/Panel';
import { SumRow } from '../../foundation/kit/SumRow';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { colors, type } from '../../foundation/look/tokens';
import { readSignedAmount } from '../../foundation/texts/typedInput';
import { AmountField } from './AmountField';
import type { EnteredBill, PurchaseBillEntries } from './enteredBill';

type Props = { bill: EnteredBill; onEnter: (entries: PurchaseBillEntries) => void };

const signed = (amount: number): string => `${amount < 0 ? '−' : '+'} ${rupees(Math.abs(amount))}`;

/** The totals of a bill, with fields for freight and discount. */
export function TotalsPanel({ bill, onEnter }: Props) {
  const { nonGst, taxMode, freight, freightGst, discount, totals } = bill;
  const freightTax = freightGst > 0 && !nonGst && ` (+${freightGst}% GST)`;
  return (
    <Panel>
      <SumRow
        label={nonGst || taxMode === 'without' ? 'Items (before GST)' : 'Items (taxable value)'}
        value={rupees(totals.subtotal)}
      />
      {!nonGst && <SumRow label="GST" value={rupees(totals.tax)} />}
      <EntryRow
        label="Freight"
        caption={`Freight / Hamali${freightTax || ''}`}
        value={freight}
        onChange={(text) => onEnter({ freight: text })}
      />
      <EntryRow
        label="Discount"
        caption="Discount"
        value={discount}
        onChange={(text) => onEnter({ discount: text })}
      />
      {totals.tds > 0 && <SumRow label="TDS" value={signed(-totals.tds)} />}
      {Math.abs(totals.roundOff) >= 0.01 && <SumRow label="Round Off" value={signed(totals.roundOff)} />}
      <SumRow isLast label="Bill Total" value={rupees(totals.total)} />
    </Panel>
  );
}

type EntryProps = { label: string; caption: string; value: string; onChange: (text: string) => void };

const EntryRow = ({ caption, ...field }: EntryProps) => (
  <View style={styles.row}>
    <Text style={styles.caption}>{caption}</Text>
    <View style={styles.entry}>
      <AmountField {...field} reads={readSignedAmount} />
    </View>
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 4 },
  caption: { flex: 1, ...type.textSmall, color: colors.textSecondary },
  entry: { width: 120 },
});
