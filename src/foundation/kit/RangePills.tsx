import { View } from 'react-native';
import { Pill } from './Pill';

/** The spans of time that the money pages offer. */
export const RANGES = [
  ['today', 'Today'],
  ['week', '7 Days'],
  ['month', 'This Month'],
  ['all', 'All'],
] as const;

export type RangeKey = (typeof RANGES)[number][0];

type Props = { value: RangeKey; onChange: (range: RangeKey) => void };

export function RangePills({ value, onChange }: Props) {
  return (
    <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 8 }}>
      {RANGES.map(([key, label]) => (
        <Pill key={key} text={label} on={key === value} onPress={() => onChange(key)} />
      ))}
    </View>
  );
}
