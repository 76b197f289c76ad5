import type { ComponentProps } from 'react';
import { StyleSheet } from 'react-native';
import { colors, radius } from '../look/tokens';
import { SoftButton } from './SoftButton';

type Props = Omit<ComponentProps<typeof SoftButton>, 'background'> & {
  /** Shown beside the spinner. */
  busyText?: string;
};

/** A large main button, for staff who stand and have one hand free. */
export function BigButton({
  text,
  label = text,
  color = colors.primary,
  busy,
  busyText = '',
  disabled = false,
  fontSize = 16,
  style,
  ...button
}: Props) {
  const isGrey = disabled && !busy;
  return (
    <SoftButton
      {...button}
      text={busy ? busyText : text}
      label={label}
      color={isGrey ? colors.textSecondary : colors.white}
      background={isGrey ? colors.border : color}
      busy={busy}
      disabled={disabled}
      fontSize={fontSize}
      style={[styles.button, disabled && styles.rests, style]}
    />
  );
}

const styles = StyleSheet.create({
  button: { gap: 10, minHeight: 56, paddingHorizontal: 12, paddingVertical: 8, borderRadius: radius.sm },
  // A disabled button is grey already, so it is not faded as well.
  rests: { opacity: 1 },
});
