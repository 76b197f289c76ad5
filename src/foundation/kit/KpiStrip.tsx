import { StyleSheet, View } from 'react-native';
import { panel } from '../formStyles';
import { colors, fonts } from '../tokens';
import { FitText } from './FitText';
import { Text } from './Text';

export type KpiItem = { label: string; value: string; tone?: string };

/** A page's key figures side by side. */
export function KpiStrip({ items }: { items: KpiItem[] }) {
  return (
    <View style={styles.strip}>
      {items.map(({ label, value, tone }) => (
        <View key={label} style={[panel, styles.tile]}>
          <Text numberOfLines={1} style={styles.label}>
            {label}
          </Text>
          <FitText text={value} size={17} style={[styles.value, tone !== undefined && { color: tone }]} />
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  strip: { flexDirection: 'row', gap: 8 },
  tile: { flex: 1, gap: 2, paddingHorizontal: 12, paddingVertical: 10 },
  label: { fontFamily: fonts.bodyMedium, fontSize: 11.5, color: colors.textMuted },
  value: { fontFamily: fonts.displayBold, color: colors.text },
});
