import { ActivityIndicator, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { colors, radius, type } from '../look/tokens';
import { Button } from './Button';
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
  /** It takes what was typed in its modal, and first asks about a field there that nobody can read. */
  submits?: boolean;
  /** How large its letters are: 16 unless it is read from further away. */
  letters?: number;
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
  busy,
  busyText,
  disabled = false,
  submits = false,
  letters = 16,
  style,
  onPress,
}: Props) {
  const caption = [styles.text, { fontSize: letters, lineHeight: letters * 1.3 }];
  const ink = disabled && !busy ? colors.textSecondary : colors.white;
  return (
    <Button
      label={label}
      busy={busy}
      disabled={disabled}
      submits={submits}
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
          <ActivityIndicator color={colors.white} />
          {busyText && <Text style={[caption, { color: ink }]}>{busyText}</Text>}
        </>
      ) : (
        <>
          {icon && <Icon name={icon} set={set} size={letters + 4} color={ink} />}
          <Text style={[caption, { color: ink }]}>{text}</Text>
        </>
      )}
    </Button>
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
    borderRadius: radius.sm,
  },
  pressed: { opacity: 0.8 },
  text: { flexShrink: 1, ...type.strong, textAlign: 'center' },
});
