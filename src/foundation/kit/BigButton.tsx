import type { ComponentProps } from 'react';
import { StyleSheet } from 'react-native';
import { colors, radius } from '../look/tokens';
import { SoftButton } from './SoftButton';

type Props = Omit<ComponentProps<typeof SoftButton>, 'background'> & {
  /** Stands beside the spinner. */
  busyText?: string;
};

/** What to do next, for people who stand and have one hand free. */
export function BigButton({
  text,
  label = text,
  color = colors.primary,
  busy,
  busyText = '',
  disabled = false,
  letters = 16,
  style,
  ...button
}: Props) {
  const rests = disabled && !busy;
  return (
    <SoftButton
      {...button}
      text={busy ? busyText : text}
      label={label}
      color={rests ? colors.textSecondary : colors.white}
      background={rests ? colors.border : color}
      busy={busy}
      disabled={disabled}
      letters={letters}
      style={[styles.button, disabled && styles.rests, style]}
    />
  );
}

const styles = StyleSheet.create({
  button: { gap: 10, minHeight: 56, paddingHorizontal: 12, paddingVertical: 8, borderRadius: radius.sm },
  // Its colours say so already.
  rests: { opacity: 1 },
});
