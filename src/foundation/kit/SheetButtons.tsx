import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { primaryBtn } from '../look/formStyles';
import { colors, radius, SCREEN_X, spacing, type } from '../look/tokens';
import { Button } from './Button';
import { useLayoutShiftOnUnmount } from './strayTaps';
import { useTimedLock } from './useTimedLock';
import { Text } from './Text';

type Props = {
  submitLabel: string;
  cancelLabel?: string;
  /** The colour of the cancel button's text, for example if it deletes something. */
  cancelColor?: string;
  color?: string;
  /** Whether the submit is running. The cancel button is disabled for a while then, unless `mayLeave` is set. */
  busy?: boolean;
  mayLeave?: boolean;
  disabled?: boolean;
  onCancel: () => void;
  onSubmit: () => void;
};

/** The footer of a form, with a cancel and a submit button. */
export const SheetButtons = ({
  submitLabel,
  cancelLabel = 'Cancel',
  cancelColor = colors.textSecondary,
  color = colors.primary,
  busy = false,
  mayLeave = false,
  disabled = false,
  onCancel,
  onSubmit,
}: Props) => {
  const isCancelDisabled = useTimedLock(busy && !mayLeave);
  useLayoutShiftOnUnmount();
  return (
    <View style={styles.foot}>
      <Button
        disabled={isCancelDisabled}
        style={[styles.cancel, isCancelDisabled && styles.off]}
        onPress={onCancel}
      >
        <Text style={[styles.cancelText, { color: cancelColor }]}>{cancelLabel}</Text>
      </Button>
      <Button
        submits
        busy={busy}
        disabled={disabled}
        style={[primaryBtn, styles.submit, { backgroundColor: color }, disabled && !busy && styles.off]}
        onPress={onSubmit}
      >
        {busy && <ActivityIndicator color={colors.white} />}
        <Text style={styles.submitText}>{submitLabel}</Text>
      </Button>
    </View>
  );
};

const styles = StyleSheet.create({
  foot: { flexDirection: 'row', gap: 10, paddingHorizontal: SCREEN_X, paddingTop: spacing.sm },
  cancel: {
    minHeight: 50,
    paddingHorizontal: 22,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.sm,
    backgroundColor: colors.surfaceMuted,
  },
  cancelText: type.name,
  submit: { flex: 1, minHeight: 50, paddingHorizontal: 10, borderRadius: radius.sm },
  submitText: { flexShrink: 1, textAlign: 'center', ...type.heading, color: colors.white },
  off: { opacity: 0.5 },
});
