import { StyleSheet, View } from 'react-native';
import { NumberBox } from '../foundation/kit/NumberBox';
import { Pill } from '../foundation/kit/Pill';
import { readAmount, valueOr } from '../foundation/texts/typedInput';
import type { Drop } from './drops';

type Props = { drop: Drop; onChange: (fields: Partial<Drop>) => void };

/** What the rider collects at a drop that was added by hand. */
export function DropCash({ drop, onChange }: Props) {
  const { payment_mode: mode, amount_to_collect: amount, typed } = drop;
  return (
    <View style={styles.line}>
      <NumberBox
        label="Amount to collect"
        sign="₹"
        value={mode === 'Cash' ? (typed?.cash ?? String(amount || '')) : ''}
        onChange={(cash) =>
          onChange({ typed: { ...typed, cash }, amount_to_collect: valueOr(readAmount(cash), 0) })
        }
        reads={readAmount}
        placeholder="0"
        editable={mode === 'Cash'}
        style={styles.box}
      />
      <Pill big text="COD" on={mode === 'Cash'} onPress={() => onChange({ payment_mode: 'Cash' })} />
      <Pill
        big
        text="Paid"
        on={mode === 'Prepaid'}
        onPress={() =>
          onChange({ payment_mode: 'Prepaid', amount_to_collect: 0, typed: { ...typed, cash: undefined } })
        }
      />
    </View>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  box: { flex: 1 },
});
