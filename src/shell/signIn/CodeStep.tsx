import { Pressable, StyleSheet, View } from 'react-native';
import { noFocusRing } from '../../foundation/look/formStyles';
import { type FeatherName, Icon } from '../../foundation/kit/Icon';
import { IconDisc } from '../../foundation/kit/IconDisc';
import { Text } from '../../foundation/kit/Text';
import { TextInput } from '../../foundation/kit/TextInput';
import { colors, radius, spacing, type } from '../../foundation/look/tokens';
import { readUnchecked } from '../../foundation/texts/typedInput';
import { codeChannelLook } from './channels';
import { SignInButton } from './SignInButton';
import { CODE_DIGITS, type SignIn } from './useSignIn';

type LinkProps = { text: string; icon?: FeatherName; disabled: boolean; onPress: () => void };

const TextButton = ({ text, icon, disabled, onPress }: LinkProps) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel={text}
    aria-disabled={disabled}
    disabled={disabled}
    onPress={onPress}
    style={({ pressed }) => [styles.link, (pressed || disabled) && { opacity: 0.5 }]}
  >
    {icon && <Icon name={icon} size={15} color={colors.textSecondary} />}
    <Text style={[styles.linkText, icon ? { color: colors.textSecondary } : null]}>{text}</Text>
  </Pressable>
);

/** The form for the code that has just been sent. */
export function CodeStep({ signIn }: { signIn: SignIn }) {
  const { mobile, code, channel, busy, countdown, codeField } = signIn;
  const look = codeChannelLook(channel);
  return (
    <>
      <View style={styles.heading}>
        <IconDisc icon={look.icon} set={look.iconSet} size={48} color={look.color} />
        <View style={styles.headingTexts}>
          <Text accessibilityRole="header" style={styles.title}>
            Enter 6-Digit Code
          </Text>
          <Text style={styles.sentTo}>
            Sent to <Text style={styles.strong}>+91 {mobile}</Text> via {channel.toUpperCase()}
          </Text>
        </View>
      </View>

      <View style={[styles.row, code.length === CODE_DIGITS && styles.rowFull]}>
        <TextInput
          ref={codeField}
          accessibilityLabel="6-digit code"
          value={code}
          onChangeText={signIn.typeCode}
          placeholder="000000"
          placeholderTextColor={colors.borderField}
          keyboardType="number-pad"
          reads={readUnchecked}
          autoComplete="one-time-code"
          textContentType="oneTimeCode"
          autoFocus
          style={styles.input}
        />
        {code !== '' && (
          <Pressable
            accessibilityRole="button"
            hitSlop={6}
            onPress={() => signIn.typeCode('')}
            style={styles.clear}
          >
            <Text style={styles.clearText}>Clear</Text>
          </Pressable>
        )}
      </View>

      <SignInButton
        text="Verify & Sign In"
        icon="check"
        enabled={code.length === CODE_DIGITS}
        busy={busy}
        onPress={() => void signIn.handleVerifyOtp()}
      />

      <View style={styles.below}>
        {countdown > 0 ? (
          <Text style={styles.wait}>
            Resend code in <Text style={styles.strong}>{countdown}s</Text>
          </Text>
        ) : (
          <View style={styles.resend}>
            <TextButton text="Resend SMS" disabled={busy} onPress={() => void signIn.handleSendOtp('sms')} />
            <Text style={styles.wait}>•</Text>
            <TextButton
              text="Resend WhatsApp"
              disabled={busy}
              onPress={() => void signIn.handleSendOtp('whatsapp')}
            />
          </View>
        )}
        <TextButton text="Edit Phone Number" icon="arrow-left" disabled={busy} onPress={signIn.editNumber} />
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  heading: { flexDirection: 'row', alignItems: 'center', gap: spacing.md },
  headingTexts: { flex: 1, gap: 2 },
  title: { ...type.title, color: colors.text },
  sentTo: { ...type.textSmall, color: colors.textMuted },
  strong: { ...type.strongFigure, color: colors.text },
  row: {
    height: 66,
    justifyContent: 'center',
    borderWidth: 1.5,
    borderColor: colors.border,
    borderRadius: radius.sm,
    backgroundColor: colors.surfaceSoft,
  },
  rowFull: { borderColor: colors.primary, backgroundColor: colors.surface },
  input: {
    height: 62,
    // Keeps the digits centred beside the "Clear" button.
    paddingHorizontal: 64,
    ...type.figureFar,
    letterSpacing: 8,
    textAlign: 'center',
    color: colors.text,
    ...noFocusRing,
  },
  clear: {
    position: 'absolute',
    right: 0,
    height: 62,
    paddingHorizontal: 14,
    justifyContent: 'center',
  },
  clearText: { ...type.button, color: colors.primary },
  below: { alignItems: 'center', gap: spacing.xs, marginVertical: -spacing.xs },
  resend: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs },
  wait: { minHeight: 40, ...type.textSmall, lineHeight: 40, color: colors.textMuted },
  link: { minHeight: 40, flexDirection: 'row', alignItems: 'center', gap: 6, paddingHorizontal: 10 },
  linkText: { ...type.button, color: colors.primary },
});
