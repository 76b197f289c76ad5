import { StyleSheet, View } from 'react-native';
import { colors, fonts, SCREEN_X } from '../tokens';
import { SoftButton } from './SoftButton';
import { Text } from './Text';

type Props = { error: string; onRetry: () => void };

/** Above data that stands although its last load failed: nothing else would tell that it may be old. */
export const OutdatedStrip = ({ error, onRetry }: Props) => (
  <View style={styles.strip} accessibilityRole="alert">
    <Text style={styles.text}>This may be out of date: {error}</Text>
    <SoftButton icon="refresh-cw" text="Retry" onPress={onRetry} />
  </View>
);

const styles = StyleSheet.create({
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: SCREEN_X,
    paddingVertical: 8,
    backgroundColor: colors.warningSoft,
  },
  text: { flex: 1, fontFamily: fonts.bodyMedium, fontSize: 13, color: colors.text },
});
