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
  /** Small print below the figure. */
  sub?: string;
  tone?: string;
  /** Called on a tap, to show what makes up the figure. */
  onPress?: () => void;
  /** Whether the page currently shows what makes up this figure. */
  on?: boolean;
};

/** A page's key figures side by side. */
export const KpiStrip = ({ items }: { items: KpiItem[] }) => (
  <View style={styles.strip}>
    {items.map((item, index) => (
      // Labels may contain a changing count, so they cannot be keys. The order of the items never changes.
      // oxlint-disable-next-line react/no-array-index-key
      <Tile key={index} {...item} />
    ))}
  </View>
);

/** Memoized, so that selecting one tile does not render the others again. */
const Tile = memo(function Tile({ label, value, sub, tone, onPress, on = false }: KpiItem) {
  const figure = (
    <>
      {/* On two lines a single long word would be broken in the middle. */}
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
  // Narrow enough for three whole labels side by side on a phone 360 wide.
  tile: { flex: 1, gap: 2, paddingHorizontal: isTablet ? 10 : 7, paddingVertical: 10 },
  on: { borderColor: colors.primary },
  pressed: { backgroundColor: colors.surfaceSoft },
  // Keeps the figures aligned when only one label wraps to a second line.
  label: { flexGrow: 1, ...type.label, color: colors.textMuted },
  value: { ...type.strongFigure, color: colors.text },
  sub: { ...type.label, color: colors.textMuted },
});
