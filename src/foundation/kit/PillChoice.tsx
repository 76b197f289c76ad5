import { StyleSheet, View } from 'react-native';
import { label as labelStyle } from '../look/formStyles';
import { TabPills } from './TabPills';
import { Text } from './Text';

type Props<Key extends string | number> = {
  label: string;
  choices: readonly { key: Key; text: string }[];
  value: Key | null;
  onChange: (key: Key) => void;
};

/** A labelled group of pills, of which one is chosen. */
export const PillChoice = <Key extends string | number>({ label, choices, ...pills }: Props<Key>) => (
  <View accessibilityLabel={label} style={styles.choice}>
    <Text style={labelStyle}>{label}</Text>
    <TabPills tabs={choices} {...pills} />
  </View>
);

const styles = StyleSheet.create({ choice: { gap: 6 } });
