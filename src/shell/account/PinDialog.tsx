import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { field, label, noFocusRing } from '../../foundation/look/formStyles';
import { IconDisc } from '../../foundation/kit/IconDisc';
import { Modal } from '../../foundation/kit/Modal';
import { SheetButtons } from '../../foundation/kit/SheetButtons';
import { SheetHeader } from '../../foundation/kit/SheetHeader';
import { Text } from '../../foundation/kit/Text';
import { TextInput } from '../../foundation/kit/TextInput';
import type { ApiEnvelope } from '../../foundation/requests/transport';
import { colors, radius, SCREEN_X, spacing, type } from '../../foundation/look/tokens';
import { useInsets } from '../../foundation/look/useInsets';
import { pinDigits, readUnchecked } from '../../foundation/texts/typedInput';
import { haptics } from '../../platform/haptics';

type Props = {
  /** The mobile number that the PIN belongs to; empty if the phone does not know it. */
  mobile: string;
  saving: boolean;
  save: (pin: string) => Promise<ApiEnvelope>;
  onClose: () => void;
};

const PIN_LENGTH = 4;
const CLOSE_AFTER_MS = 1200;

/** Sets the PIN for signing in. It is mounted only while it is open, so that it always starts empty. */
export function PinDialog({ mobile, saving, save, onClose }: Props) {
  const [pin, setPin] = useState('');
  const [again, setAgain] = useState('');
  const [error, setError] = useState('');
  const [success, setSuccess] = useState('');
  const insets = useInsets();
  const isComplete = pin.length === PIN_LENGTH && again.length === PIN_LENGTH;

  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (!success) return undefined;
    const timer = setTimeout(() => close(), CLOSE_AFTER_MS);
    return () => clearTimeout(timer);
  }, [success]);

  function fail(reason: string): void {
    haptics.error();
    setError(reason);
  }

  function tellReply(reply: ApiEnvelope): void {
    if (!reply.success) return fail(reply.error || 'Failed to save PIN.');
    haptics.success();
    setSuccess('4-digit PIN updated successfully!');
  }

  async function handleSavePin(): Promise<void> {
    if (pin.length !== PIN_LENGTH) return fail('Please enter a 4-digit PIN.');
    if (pin !== again) return fail('PINs do not match. Please re-enter.');
    if (!mobile) return fail('Staff mobile not found. Please log in with OTP first.');
    setError('');
    setSuccess('');
    try {
      tellReply(await save(pin));
    } catch {
      setError('Network error while saving PIN.');
    }
  }

  return (
    <Modal transparent animationType="fade" avoidKeyboard={false} onRequestClose={onClose}>
      <View style={[styles.veil, { paddingTop: insets.top + 72 }]}>
        <View style={styles.card} aria-modal accessibilityViewIsModal>
          <SheetHeader
            picture={<IconDisc icon="lock" />}
            title="Set 4-Digit MPIN"
            subtitle={mobile ? `Instant PIN access for +91 ${mobile}` : 'Set quick PIN for this account'}
            onClose={onClose}
          />
          <PinField text="Enter New 4-Digit PIN" value={pin} onChange={setPin} />
          <PinField text="Confirm 4-Digit PIN" value={again} onChange={setAgain} />

          {error !== '' && (
            <Text accessibilityRole="alert" style={[styles.banner, styles.bad]}>
              {error}
            </Text>
          )}
          {success !== '' && (
            <Text accessibilityRole="alert" style={[styles.banner, styles.good]}>
              {success}
            </Text>
          )}

          <SheetButtons
            submitLabel="Save MPIN"
            busy={saving}
            disabled={!isComplete}
            onCancel={onClose}
            onSubmit={() => void handleSavePin()}
          />
        </View>
      </View>
    </Modal>
  );
}

type PinFieldProps = { text: string; value: string; onChange: (pin: string) => void };

const PinField = ({ text, value, onChange }: PinFieldProps) => (
  <View style={styles.field}>
    <Text style={label}>{text}</Text>
    <TextInput
      accessibilityLabel={text}
      value={value}
      // The input's own `maxLength` would also count the dashes in a pasted text.
      onChangeText={(typed) => onChange(pinDigits(typed, PIN_LENGTH))}
      placeholder="••••"
      placeholderTextColor={colors.textFaint}
      keyboardType="number-pad"
      reads={readUnchecked}
      autoComplete="off"
      secureTextEntry
      style={[field, styles.input, noFocusRing]}
    />
  </View>
);

const styles = StyleSheet.create({
  // The dialog does not move up for the keyboard, so it is placed high enough to stay visible above it.
  veil: {
    flex: 1,
    alignItems: 'center',
    paddingHorizontal: spacing.lg,
    backgroundColor: colors.backdropStrong,
  },
  card: {
    width: '100%',
    maxWidth: 420,
    gap: 12,
    paddingBottom: 18,
    borderRadius: radius.md,
    backgroundColor: colors.surface,
  },
  field: { gap: 6, marginHorizontal: SCREEN_X },
  input: { minHeight: 50, textAlign: 'center', ...type.priceLarge, letterSpacing: 10 },
  banner: {
    marginHorizontal: SCREEN_X,
    padding: 10,
    borderRadius: radius.field,
    overflow: 'hidden',
    ...type.labelStrong,
  },
  bad: { color: colors.danger, backgroundColor: colors.dangerSoft },
  good: { color: colors.successStrong, backgroundColor: colors.successSoft },
});
