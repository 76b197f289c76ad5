import { ActivityIndicator, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { colors, type } from '../look/tokens';
import { Button } from './Button';
import { Icon, type IconSet } from './Icon';
import { Text } from './Text';

type Props = {
  icon?: string;
  set?: IconSet;
  text: string;
  /** What the button does, where its text does not say it alone. */
  label?: string;
  color?: string;
  background?: string;
  busy?: boolean;
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
  onPress: () => void;
};

/** A quiet button beside a page's or sheet's main one. */
export const SoftButton = ({
  icon,
  set,
  text,
  label = text,
  color = colors.primary,
  background = colors.primarySoft,
  busy,
  disabled = false,
  style,
  onPress,
}: Props) => (
  <Button
    label={label}
    busy={busy}
    disabled={disabled}
    hitSlop={4}
    onPress={onPress}
    style={({ pressed }) => [
      styles.button,
      { backgroundColor: background },
      style,
      (pressed || disabled) && styles.pressed,
    ]}
  >
    {busy ? (
      <ActivityIndicator size="small" color={color} />
    ) : (
      !!icon && <Icon name={icon} set={set} size={14} color={color} />
    )}
    <Text style={[styles.text, { color }]}>{text}</Text>
  </Button>
);

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minHeight: 40,
    paddingHorizontal: 14,
    paddingVertical: 2,
    borderRadius: 20,
  },
  pressed: { opacity: 0.6 },
  text: { flexShrink: 1, ...type.labelStrong, textAlign: 'center' },
});
