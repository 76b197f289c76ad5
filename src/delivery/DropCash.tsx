import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { NumberBox } from '../foundation/kit/NumberBox';
import { Pill } from '../foundation/kit/Pill';
import { strictNumber } from '../foundation/texts/numbers';
import type { Drop } from './drops';

type Props = { drop: Drop; onChange: (fields: Partial<Drop>) => void };

/** What the rider collects at a drop that was added by hand. */
export function DropCash({ drop, onChange }: Props) {
  const { payment_mode: mode, amount_to_collect: amount } = drop;
  /** As typed: of "12." only the 12 is kept beside it. */
  const [typed, setTyped] = useState(amount ? String(amount) : '');
  return (
    <View style={styles.line}>
      <NumberBox
        label="Amount to collect"
        sign="₹"
        value={mode === 'Cash' ? typed : ''}
        onChange={(text) => {
          setTyped(text);
          onChange({ amount_to_collect: strictNumber(text.replace(/[^\d.,]/g, '')) ?? 0 });
        }}
        placeholder="0"
        editable={mode === 'Cash'}
        style={styles.box}
      />
      <Pill big text="COD" on={mode === 'Cash'} onPress={() => onChange({ payment_mode: 'Cash' })} />
      <Pill
        big
        text="Paid"
        on={mode === 'Prepaid'}
        onPress={() => {
          setTyped('');
          onChange({ payment_mode: 'Prepaid', amount_to_collect: 0 });
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  box: { flex: 1 },
});
