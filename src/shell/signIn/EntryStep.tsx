import { Pressable, StyleSheet, View } from 'react-native';
import { type FeatherName, Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { TightText } from '../../foundation/kit/TightText';
import { colors, elevation, radius, spacing, type } from '../../foundation/look/tokens';
import { readIndianMobile, readUnchecked } from '../../foundation/texts/typedInput';
import { CODE_CHANNELS, codeChannelLook } from './channels';
import { SignInButton } from './SignInButton';
import { SignInField, signInPartStyles } from './SignInField';
import { PIN_DIGITS, type SignIn, type SignInMode } from './useSignIn';

const MODES: { mode: SignInMode; label: string; icon: FeatherName }[] = [
  { mode: 'otp', label: 'OTP Login', icon: 'smartphone' },
  { mode: 'pin', label: 'Security PIN', icon: 'lock' },
];

/** The flag's own colours. */
const FLAG = { saffron: '#FF9933', blue: '#000080', green: '#138808' };

/** Drawn here, because some systems have no flag emoji. */
const IndianFlag = () => (
  <View style={styles.flag}>
    <View style={[styles.stripe, { backgroundColor: FLAG.saffron }]} />
    <View style={styles.wheel} />
    <View style={[styles.stripe, { backgroundColor: FLAG.green }]} />
  </View>
);

const CountryCode = () => (
  <View style={styles.country}>
    <IndianFlag />
    <Text style={styles.countryCode}>+91</Text>
  </View>
);

/** The form for the mobile number, with either the PIN or a choice of how to receive a code. */
export function EntryStep({ signIn }: { signIn: SignIn }) {
  const { mode, typedMobile, mobileIsValid, pin, channel, busy, pinField } = signIn;
  return (
    <>
      <View style={styles.segments} accessibilityRole="tablist">
        {MODES.map((one) => {
          const chosen = one.mode === mode;
          return (
            <Pressable
              key={one.mode}
              accessibilityRole="tab"
              accessibilityLabel={one.label}
              aria-selected={chosen}
              onPress={() => signIn.chooseMode(one.mode)}
              style={[styles.segment, chosen && styles.segmentOn]}
            >
              <Icon name={one.icon} size={15} color={chosen ? colors.primary : colors.textMuted} />
              <TightText style={[styles.segmentText, chosen && { color: colors.text }]}>
                {one.label}
              </TightText>
            </Pressable>
          );
        })}
      </View>

      <SignInField
        label="Mobile Number"
        badge={<CountryCode />}
        highlighted={mobileIsValid}
        value={typedMobile}
        onChangeText={signIn.typeMobile}
        reads={readIndianMobile}
        placeholder="10-digit mobile"
        keyboardType="phone-pad"
        autoComplete="tel"
        textContentType="telephoneNumber"
      />

      {mode === 'otp' ? (
        <>
          <View style={signInPartStyles.block}>
            <Text style={signInPartStyles.label}>Send OTP via</Text>
            <View style={styles.channels} accessibilityRole="radiogroup">
              {CODE_CHANNELS.map((look) => {
                const chosen = look.channel === channel;
                return (
                  <Pressable
                    key={look.channel}
                    accessibilityRole="radio"
                    accessibilityLabel={look.label}
                    aria-checked={chosen}
                    onPress={() => signIn.chooseChannel(look.channel)}
                    style={[
                      styles.channel,
                      chosen && { borderColor: look.color, backgroundColor: look.tint },
                    ]}
                  >
                    <Icon
                      name={look.icon}
                      set={look.iconSet}
                      size={18}
                      color={chosen ? look.color : colors.textMuted}
                    />
                    <Text style={[styles.channelText, chosen && { color: look.color }]}>{look.label}</Text>
                    {chosen && (
                      <View style={[styles.check, { backgroundColor: look.color }]}>
                        <Icon name="check" size={11} color={colors.white} />
                      </View>
                    )}
                  </Pressable>
                );
              })}
            </View>
          </View>
          <SignInButton
            text={codeChannelLook(channel).mainButton}
            icon="arrow-right"
            enabled={mobileIsValid}
            busy={busy}
            onPress={() => void signIn.handleSendOtp()}
          />
        </>
      ) : (
        <>
          <SignInField
            ref={pinField}
            label="4-Digit PIN"
            value={pin}
            onChangeText={signIn.typePin}
            placeholder="••••"
            keyboardType="number-pad"
            reads={readUnchecked}
            secureTextEntry
            autoFocus
            style={styles.pin}
          />
          <SignInButton
            text="Sign In with PIN"
            icon="arrow-right"
            enabled={mobileIsValid && pin.length === PIN_DIGITS}
            busy={busy}
            onPress={() => void signIn.handlePinLogin()}
          />
        </>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  segments: {
    flexDirection: 'row',
    padding: 4,
    borderRadius: radius.sm + 2,
    backgroundColor: colors.surfaceMuted,
  },
  segment: {
    flex: 1,
    minHeight: 42,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    borderRadius: radius.sm - 2,
  },
  segmentOn: { backgroundColor: colors.surface, ...elevation.sm },
  segmentText: { ...type.button, color: colors.textMuted },
  country: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    height: 42,
    paddingHorizontal: 11,
    borderRadius: radius.sm - 4,
    backgroundColor: colors.surfaceMuted,
  },
  flag: {
    width: 21,
    height: 14,
    alignItems: 'center',
    justifyContent: 'space-between',
    backgroundColor: colors.surface,
  },
  stripe: { width: 21, height: 4.67 },
  wheel: { width: 4, height: 4, borderRadius: 2, borderWidth: 0.7, borderColor: FLAG.blue },
  countryCode: { ...type.amount, color: colors.text },
  channels: { flexDirection: 'row', gap: 10 },
  channel: {
    flex: 1,
    minHeight: 50,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.sm,
    borderWidth: 1.5,
    borderColor: colors.border,
    borderRadius: radius.sm,
  },
  channelText: { ...type.name, color: colors.textSecondary },
  check: {
    position: 'absolute',
    top: -7,
    right: -5,
    width: 20,
    height: 20,
    borderRadius: 10,
    borderWidth: 2,
    borderColor: colors.surface,
    alignItems: 'center',
    justifyContent: 'center',
  },
  pin: { letterSpacing: 8, ...type.priceLarge },
});
