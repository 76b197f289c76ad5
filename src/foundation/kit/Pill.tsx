import { Pressable, StyleSheet } from 'react-native';
import { haptics } from '../../platform/haptics';
import { pill, pillOn, pillText, pillTextOn } from '../formStyles';
import { Text } from './Text';

type Props = {
  text: string;
  on: boolean;
  /** For people who stand and have one hand free. */
  big?: boolean;
  onPress: () => void;
};

/** One of a few choices that stand side by side. */
export function Pill({ text, on, big = false, onPress }: Props) {
  return (
    <Pressable
      accessibilityRole="button"
      aria-selected={on}
      aria-pressed={on}
      hitSlop={4}
      onPress={() => {
        haptics.selection();
        onPress();
      }}
      style={[pill, big && styles.big, on && pillOn]}
    >
      <Text style={[pillText, big && styles.bigText, on && pillTextOn]}>{text}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({ big: { height: 46, paddingHorizontal: 12 }, bigText: { fontSize: 14 } });
