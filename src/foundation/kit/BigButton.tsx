import { ActivityIndicator, Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { colors, fonts } from '../tokens';
import { Icon, type IconSet } from './Icon';
import { Text } from './Text';

type Props = {
  text: string;
  icon?: string;
  set?: IconSet;
  /** What the button does, where its text does not say it alone. */
  label?: string;
  color?: string;
  busy?: boolean;
  /** Stands beside the spinner. */
  busyText?: string;
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
  onPress: () => void;
};

/** What to do next, for people who stand and have one hand free. */
export function BigButton({
  text,
  icon,
  set,
  label = text,
  color = colors.primary,
  busy = false,
  busyText,
  disabled = false,
  style,
  onPress,
}: Props) {
  const ink = disabled && !busy ? colors.textSecondary : '#FFFFFF';
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      aria-busy={busy}
      aria-disabled={busy || disabled}
      disabled={busy || disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        { backgroundColor: disabled && !busy ? colors.border : color },
        pressed && styles.pressed,
        style,
      ]}
    >
      {busy ? (
        <>
          <ActivityIndicator color="#FFFFFF" />
          {busyText && <Text style={[styles.text, { color: ink }]}>{busyText}</Text>}
        </>
      ) : (
        <>
          {icon && <Icon name={icon} set={set} size={20} color={ink} />}
          <Text style={[styles.text, { color: ink }]}>{text}</Text>
        </>
      )}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 10,
    minHeight: 56,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: 14,
  },
  pressed: { opacity: 0.8 },
  text: { flexShrink: 1, fontFamily: fonts.bodyBold, fontSize: 16, lineHeight: 21, textAlign: 'center' },
});
