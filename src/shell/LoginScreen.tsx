import { ScrollView, StyleSheet, View } from 'react-native';
import { shopNameOr } from '../foundation/config';
import { Icon } from '../foundation/kit/Icon';
import { KeyboardShell } from '../foundation/kit/KeyboardShell';
import { Logo } from '../foundation/kit/Logo';
import { Text } from '../foundation/kit/Text';
import { colors, elevation, fonts, radius, spacing, type } from '../foundation/look/tokens';
import { useInsets } from '../foundation/look/useInsets';
import { CodeStep } from './signIn/CodeStep';
import { EntryStep } from './signIn/EntryStep';
import { KatliPattern } from './signIn/KatliPattern';
import { useSignIn } from './signIn/useSignIn';
import { VersionTag } from '../updates/VersionTag';

type Props = {
  onSuccess: () => void;
  /** The last person did not sign out: their sign-in expired, maybe in the middle of a sale. */
  hasEnded?: boolean;
};

/** The sign-in screen: a mobile number, then a one-time code or the security PIN. */
export function LoginScreen({ onSuccess, hasEnded }: Props) {
  const signIn = useSignIn(onSuccess);
  const insets = useInsets();
  const { error, notice } = signIn;
  const ink = error ? colors.danger : colors.successStrong;
  return (
    <KeyboardShell style={styles.page}>
      <KatliPattern />
      <ScrollView
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={[
          styles.content,
          { paddingTop: insets.top + spacing.xl, paddingBottom: insets.bottom + spacing.lg },
        ]}
      >
        <View style={styles.brand}>
          <Logo size={64} />
          <View style={styles.pill}>
            <Icon name="shield" size={13} color={colors.primary} />
            <Text style={styles.pillText}>KVR SECURE POS</Text>
          </View>
          <Text accessibilityRole="header" style={styles.title}>
            {shopNameOr('Kalvora')} POS
          </Text>
          <Text style={styles.line}>Staff sign in to continue sales</Text>
        </View>

        {hasEnded && (
          <View accessibilityRole="alert" style={styles.ended}>
            <Icon name="clock" size={20} color={colors.primary} />
            <View style={styles.endedWords}>
              <Text style={styles.endedTitle}>Please sign in again</Text>
              <Text style={styles.endedText}>Open bills wait on this phone for whoever began them.</Text>
            </View>
          </View>
        )}

        <View style={styles.card}>
          {signIn.asksForCode ? <CodeStep signIn={signIn} /> : <EntryStep signIn={signIn} />}
          {!!(error || notice) && (
            <View
              accessibilityRole={error ? 'alert' : undefined}
              accessibilityLiveRegion="polite"
              style={[styles.message, { backgroundColor: error ? colors.dangerSoft : colors.successSoft }]}
            >
              <Icon name={error ? 'alert-circle' : 'check-circle'} size={17} color={ink} />
              <Text style={[styles.messageText, { color: ink }]}>{error || notice}</Text>
            </View>
          )}
        </View>

        <View style={styles.footer}>
          <Text style={styles.footerText}>KVR Point of Sale System</Text>
          <VersionTag />
        </View>
      </ScrollView>
    </KeyboardShell>
  );
}

const styles = StyleSheet.create({
  page: { backgroundColor: colors.bg },
  content: {
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.xl,
    paddingHorizontal: spacing.lg,
  },
  brand: { alignItems: 'center', gap: 6 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    marginTop: spacing.md,
    marginBottom: 2,
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  pillText: { ...type.badge, letterSpacing: 0.9, color: colors.primary },
  // Larger than all text styles, because only the sign-in screen shows the shop's name like this.
  title: {
    fontFamily: fonts.displayBold,
    fontSize: 34,
    lineHeight: 42,
    letterSpacing: -0.6,
    color: colors.text,
  },
  line: { ...type.text, color: colors.textMuted },
  card: {
    width: '100%',
    maxWidth: 440,
    gap: 16,
    padding: 20,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
    ...elevation.md,
  },
  ended: {
    flexDirection: 'row',
    gap: 12,
    width: '100%',
    maxWidth: 440,
    padding: 14,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  endedWords: { flex: 1, gap: 2 },
  endedTitle: { ...type.heading, color: colors.text },
  endedText: { ...type.textSmall, color: colors.textSecondary },
  message: { flexDirection: 'row', gap: 8, padding: 11, borderRadius: radius.sm },
  messageText: { flex: 1, ...type.labelStrong },
  footer: { alignItems: 'center', gap: spacing.xs },
  footerText: { ...type.label, color: colors.textMuted },
});
