import { Pressable, type StyleProp, type ViewStyle } from 'react-native';
import { Text } from '../foundation/kit/Text';
import { haptics } from '../platform/haptics';
import { checkoutStyles } from './checkoutStyles';

type Props = {
  text: string;
  /** A second line. */
  note?: string;
  on: boolean;
  disabled?: boolean;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
};

/** One of a few answers to a question of the checkout. */
export const ChoiceChip = ({ text, note, on, disabled = false, onPress, style }: Props) => (
  <Pressable
    accessibilityRole="button"
    aria-selected={on}
    aria-disabled={disabled}
    disabled={disabled}
    onPress={() => {
      haptics.light();
      onPress();
    }}
    style={[checkoutStyles.chip, on && checkoutStyles.chipOn, disabled && { opacity: 0.45 }, style]}
  >
    <Text style={[checkoutStyles.chipText, on && checkoutStyles.chipTextOn]}>{text}</Text>
    {note !== undefined && (
      <Text style={[checkoutStyles.label, on && checkoutStyles.chipTextOn]}>{note}</Text>
    )}
  </Pressable>
);
