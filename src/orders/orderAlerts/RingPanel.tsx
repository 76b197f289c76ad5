import { StyleSheet, View } from 'react-native';
import { label } from '../../foundation/look/formStyles';
import { Hint } from '../../foundation/kit/Hint';
import { Panel } from '../../foundation/kit/Panel';
import { Pill } from '../../foundation/kit/Pill';
import { Text } from '../../foundation/kit/Text';
import type { RingSettings } from './orderAlertsClient';

type Props = { ring: RingSettings; onChange: (ring: RingSettings) => void };

const minutes = (count: number): string => `${count} min`;

const CHOICES: {
  key: keyof RingSettings;
  title: string;
  values: number[];
  textOf: (value: number) => string;
}[] = [
  {
    key: 'timeout_sec',
    title: 'Har Phone Kitni Der Baje',
    values: [30, 45, 60, 90, 120],
    textOf: (seconds) => (seconds < 60 ? `${seconds} sec` : minutes(seconds / 60)),
  },
  {
    key: 'rounds',
    title: 'Puri List Kitni Baar',
    values: [1, 2, 3],
    textOf: (times) => `${times} baar`,
  },
  {
    key: 'open_delay_min',
    title: 'Raat Ke Orders — Shop Khulne Ke Baad',
    values: [0, 15, 30, 60],
    textOf: (delay) => ({ 0: 'Turant', 60: '1 ghanta' })[delay] ?? minutes(delay),
  },
];

export const RingPanel = ({ ring, onChange }: Props) => (
  <Panel title="Ring Kaise Baje">
    <View style={styles.panel}>
      <Hint text="Naya order → Priority 1 ka phone bajega. Itne second mein accept nahi kiya to Priority 2, phir 3… Puri list itni baar, phir Owner ko ring." />
      {CHOICES.map(({ key, title, values, textOf }) => (
        <View key={key} style={styles.choice}>
          <Text style={label}>{title}</Text>
          <View style={styles.values}>
            {values.map((value) => (
              <Pill
                key={value}
                text={textOf(value)}
                on={ring[key] === value}
                onPress={() => onChange({ ...ring, [key]: value })}
              />
            ))}
          </View>
        </View>
      ))}
      <Hint text="Raat / shop band mein koi ring nahi (paid order bhi nahi). Bill aur ring shop khulne par." />
    </View>
  </Panel>
);

const styles = StyleSheet.create({
  panel: { gap: 12 },
  choice: { gap: 6 },
  values: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
});
