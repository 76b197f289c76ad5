import { StyleSheet, View } from 'react-native';
import { SoftButton } from './SoftButton';
import { Text } from './Text';
import { colors, type } from '../look/tokens';

type Props = {
  /** Why loading failed. Empty while it is still loading. */
  problem: string;
  loading: string;
  /** Omit it if a retry would fail in the same way. */
  onRetry?: () => unknown;
};

/** Shown inside a form or panel, in place of data that is loading or failed to load. */
export const InlineLoadState = ({ problem, loading, onRetry }: Props) => (
  <View style={styles.line} accessibilityRole={problem ? 'alert' : undefined}>
    <Text style={[styles.text, !!problem && { color: colors.danger }]}>{problem || loading}</Text>
    {!!problem && onRetry && <SoftButton icon="refresh-cw" text="Retry" onPress={() => void onRetry()} />}
  </View>
);

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 40 },
  text: { flex: 1, ...type.textSmall, color: colors.textMuted },
});
