import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { type FeatherName, Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { checkoutStyles } from './checkoutStyles';

type Props = {
  text: string;
  icon?: FeatherName;
  /** A second line of text. */
  note?: string;
  on: boolean;
  disabled?: boolean;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
};

/** A button for one of a few options. */
export const ChoiceChip = ({ text, icon, note, on, disabled = false, onPress, style }: Props) => (
  <Pressable
    accessibilityRole="button"
    aria-selected={on}
    aria-disabled={disabled}
    disabled={disabled}
    onPress={() => {
      haptics.light();
      onPress();
    }}
    style={[
      checkoutStyles.chip,
      !!icon && styles.row,
      on && checkoutStyles.chipOn,
      disabled && { opacity: 0.45 },
      style,
    ]}
  >
    {icon && <Icon name={icon} size={15} color={on ? colors.coGreenStrong : colors.coMuted} />}
    <Text style={[checkoutStyles.chipText, on && checkoutStyles.chipTextOn]}>{text}</Text>
    {note !== undefined && (
      <Text style={[checkoutStyles.label, on && checkoutStyles.chipTextOn]}>{note}</Text>
    )}
  </Pressable>
);

const styles = StyleSheet.create({ row: { flexDirection: 'row', gap: 6, minHeight: 44 } });
