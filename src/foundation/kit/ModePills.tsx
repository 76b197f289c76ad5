import { View } from 'react-native';
import { label } from '../look/formStyles';
import { Pill } from './Pill';
import { Text } from './Text';

export const PAYMENT_MODES = ['Cash', 'UPI', 'Bank', 'Cheque'] as const;
export type PaymentMode = (typeof PAYMENT_MODES)[number];

type Props = { value: string; onChange: (mode: PaymentMode) => void };

/** How money was paid. */
export function ModePills({ value, onChange }: Props) {
  return (
    <View style={{ gap: 6 }}>
      <Text style={label}>Payment Mode</Text>
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 8 }}>
        {PAYMENT_MODES.map((mode) => (
          <Pill key={mode} text={mode} on={mode === value} onPress={() => onChange(mode)} />
        ))}
      </View>
    </View>
  );
}
