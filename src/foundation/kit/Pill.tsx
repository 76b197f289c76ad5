import { Pressable } from 'react-native';
import { haptics } from '../../platform/haptics';
import { pill, pillOn, pillText, pillTextOn } from '../formStyles';
import { Text } from './Text';

type Props = { text: string; on: boolean; onPress: () => void };

/** One of a few choices that stand side by side. */
export function Pill({ text, on, onPress }: Props) {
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
      style={[pill, on && pillOn]}
    >
      <Text style={[pillText, on && pillTextOn]}>{text}</Text>
    </Pressable>
  );
}
