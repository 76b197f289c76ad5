import { StyleSheet, View } from 'react-native';
import { label as labelStyle } from '../foundation/formStyles';
import { TabPills } from '../foundation/kit/TabPills';
import { Text } from '../foundation/kit/Text';

type Props<Key extends string | number> = {
  label: string;
  choices: { key: Key; text: string }[];
  value: Key;
  onChange: (key: Key) => void;
};

/** A few choices under what they are about. */
export const PillChoice = <Key extends string | number>({ label, choices, ...pills }: Props<Key>) => (
  <View accessibilityLabel={label} style={styles.choice}>
    <Text style={labelStyle}>{label}</Text>
    <TabPills tabs={choices} {...pills} />
  </View>
);

/** The rates of GST that goods are sold at. */
export const GST_CHOICES = [0, 5, 12, 18].map((rate) => ({ key: rate, text: `${rate}%` }));

const styles = StyleSheet.create({ choice: { gap: 6 } });
