import { memo } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { haptics } from '../../platform/haptics';
import { panel } from '../look/formStyles';
import { isTablet } from '../look/tablet';
import { colors, type } from '../look/tokens';
import { FitText } from './FitText';
import { Text } from './Text';

export type KpiItem = {
  label: string;
  value: string;
  /** What the figure is, in small letters. */
  sub?: string;
  tone?: string;
  /** Shows what the figure is made of. */
  onPress?: () => void;
  /** That is what the page shows. */
  on?: boolean;
};

/** A page's key figures side by side. */
export const KpiStrip = ({ items }: { items: KpiItem[] }) => (
  <View style={styles.strip}>
    {items.map((item, nth) => (
      // A label may count as well; the places never change.
      // oxlint-disable-next-line react/no-array-index-key
      <Tile key={nth} {...item} />
    ))}
  </View>
);

/** A tap that marks one leaves the others alone. */
const Tile = memo(function Tile({ label, value, sub, tone, onPress, on = false }: KpiItem) {
  const figure = (
    <>
      {/* A single word would break in its middle. */}
      <Text numberOfLines={label.includes(' ') ? 2 : 1} style={styles.label}>
        {label}
      </Text>
      <FitText text={value} size={17} style={[styles.value, tone !== undefined && { color: tone }]} />
      {!!sub && <Text style={styles.sub}>{sub}</Text>}
    </>
  );
  if (!onPress) return <View style={[panel, styles.tile]}>{figure}</View>;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${label}, ${value}`}
      aria-pressed={on}
      onPress={() => {
        haptics.light();
        onPress();
      }}
      style={({ pressed }) => [panel, styles.tile, on && styles.on, pressed && styles.pressed]}
    >
      {figure}
    </Pressable>
  );
});

const styles = StyleSheet.create({
  strip: { flexDirection: 'row', gap: isTablet ? 8 : 6 },
  // Three labels stand whole side by side on a phone that is 360 wide.
  tile: { flex: 1, gap: 2, paddingHorizontal: isTablet ? 10 : 7, paddingVertical: 10 },
  on: { borderColor: colors.primary },
  pressed: { backgroundColor: colors.surfaceSoft },
  // The figures stand level also where only one label takes a second line.
  label: { flexGrow: 1, ...type.label, color: colors.textMuted },
  value: { ...type.strongFigure, color: colors.text },
  sub: { ...type.label, color: colors.textMuted },
});
