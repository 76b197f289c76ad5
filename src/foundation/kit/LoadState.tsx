import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { colors, spacing, type } from '../look/tokens';
import { type FeatherName, Icon } from './Icon';
import { SoftButton } from './SoftButton';
import { Text } from './Text';

/** Fills a page or panel while its first data is loading. */
export function LoadingState({ text = 'Loading…' }: { text?: string }) {
  return (
    <View style={styles.box} accessibilityRole="progressbar" accessibilityLabel={text}>
      <ActivityIndicator size="large" color={colors.primary} />
      <Text style={styles.text}>{text}</Text>
    </View>
  );
}

type FailedProps = {
  title?: string;
  message: string;
  /** Omit it if a retry would fail in the same way. */
  onRetry?: () => unknown;
  icon?: FeatherName;
  retryLabel?: string;
};

/** Fills a page or panel whose first load has failed: says why, and offers a retry. */
export function FailedState({
  title,
  message,
  onRetry,
  icon = 'alert-circle',
  retryLabel = 'Retry',
}: FailedProps) {
  return (
    <View style={styles.box} accessibilityRole="alert">
      <Icon name={icon} size={30} color={colors.textFaint} />
      {!!title && <Text style={styles.title}>{title}</Text>}
      <Text style={styles.text}>{message}</Text>
      {onRetry && (
        <SoftButton
          icon="refresh-cw"
          text={retryLabel}
          color={colors.white}
          background={colors.primary}
          onPress={() => void onRetry()}
        />
      )}
    </View>
  );
}

type UnloadedProps = Omit<FailedProps, 'message'> & {
  /** Why loading failed. Undefined while it is still loading. */
  problem: string | undefined;
  loading?: string;
};

/** Fills a page or panel that has no data yet, with LoadingState or, after a failure, with FailedState. */
export const LoadingOrFailedState = ({ problem, loading, ...failed }: UnloadedProps) =>
  problem ? <FailedState {...failed} message={problem} /> : <LoadingState text={loading} />;

const styles = StyleSheet.create({
  box: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.md,
    padding: spacing.xl,
    minHeight: 200,
  },
  title: { ...type.title, color: colors.text },
  text: { ...type.text, color: colors.textMuted, textAlign: 'center' },
});
