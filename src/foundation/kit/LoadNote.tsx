import { StyleSheet, View } from 'react-native';
import { SoftButton } from './SoftButton';
import { Text } from './Text';
import { colors, type } from '../look/tokens';

type Props = {
  /** Why it did not come; empty while it is on its way. */
  problem: string;
  loading: string;
  /** None where another try would end the same way. */
  onRetry?: () => unknown;
};

/** Stands in a form or panel for what has yet to be loaded. */
export const LoadNote = ({ problem, loading, onRetry }: Props) => (
  <View style={styles.line} accessibilityRole={problem ? 'alert' : undefined}>
    <Text style={[styles.text, !!problem && { color: colors.danger }]}>{problem || loading}</Text>
    {!!problem && onRetry && <SoftButton icon="refresh-cw" text="Retry" onPress={() => void onRetry()} />}
  </View>
);

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 40 },
  text: { flex: 1, ...type.textSmall, color: colors.textMuted },
});
