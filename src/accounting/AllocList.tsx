import { Pressable, StyleSheet, View } from 'react-native';
import { field, label } from '../foundation/look/formStyles';
import { rupees } from '../foundation/texts/amounts';
import { readAmount } from '../foundation/texts/typedInput';
import { colors, type } from '../foundation/look/tokens';
import { allocateInOrder, type Allocations, allocationSummary, type DueBill } from './allocation';
import { Hint } from '../foundation/kit/Hint';
import { ROSE } from '../foundation/kit/kitColors';
import { Text } from '../foundation/kit/Text';
import { TextInput } from '../foundation/kit/TextInput';
import { TitleAndSubtitle } from '../foundation/kit/TitleAndSubtitle';

type Props = {
  /** Open bills, in the order in which to settle them. */
  invoices: DueBill[];
  allocs: Allocations;
  onChange: (allocs: Allocations) => void;
  /** The amount to spread, in rupees. */
  budget: number;
};

/** Spreads one payment over open bills. */
export function AllocList({ invoices, allocs, onChange, budget }: Props) {
  if (!invoices.length) {
    return <Hint text="No open bills — this will be booked as an advance." />;
  }
  const summary = allocationSummary(invoices, allocs, budget);
  return (
    <View>
      <View style={styles.head}>
        <Text style={label}>Settle Against Bills</Text>
        <Pressable
          accessibilityRole="button"
          hitSlop={10}
          onPress={() => onChange(allocateInOrder(invoices, budget))}
          style={({ pressed }) => pressed && { opacity: 0.6 }}
        >
          <Text style={styles.link}>Auto-Allocate</Text>
        </Pressable>
      </View>
      {invoices.map((bill) => (
        <View key={bill.id} style={styles.row}>
          <TitleAndSubtitle
            title={bill.bill_no}
            sub={`${bill.created_at.slice(0, 10)} · Due ${rupees(bill.balance)}`}
            cut
          />
          <TextInput
            accessibilityLabel={`Amount for ${bill.bill_no}`}
            value={allocs[bill.id] ?? ''}
            onChangeText={(text) => onChange({ ...allocs, [bill.id]: text })}
            placeholder="0"
            placeholderTextColor={colors.textFaint}
            reads={readAmount}
            selectTextOnFocus
            style={[field, styles.amount]}
          />
        </View>
      ))}
      <Text style={[styles.note, styles.summary, summary.tooMuch && { color: ROSE }]}>{summary.text}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', minHeight: 32 },
  link: { ...type.button, color: colors.primary },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingVertical: 8,
    borderTopWidth: 1,
    borderTopColor: colors.borderLight,
  },
  amount: { width: 112, minHeight: 42, ...type.figure, textAlign: 'right' },
  note: { ...type.label, color: colors.textMuted },
  summary: { paddingTop: 8, borderTopWidth: 1, borderTopColor: colors.borderLight },
});
