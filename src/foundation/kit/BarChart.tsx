import { StyleSheet, View } from 'react-native';
import { Rect, Svg } from '../../platform/drawing';
import { colors, fonts, type } from '../look/tokens';
import { barHeights, barLabels } from './bars';
import { Text } from './Text';

type Props = { data: number[]; labels: string[] };

const HEIGHT = 110;

/** One bar for each day; the last is the day that matters. */
export function BarChart({ data, labels }: Props) {
  const slot = 100 / data.length;
  return (
    <View>
      <Svg width="100%" height={HEIGHT} aria-hidden>
        {barHeights(data, HEIGHT).map((bar, position) => (
          <Rect
            // The bars have no identity but their place.
            // oxlint-disable-next-line react/no-array-index-key
            key={position}
            x={`${(position + 0.14) * slot}%`}
            y={HEIGHT - bar}
            width={`${slot * 0.72}%`}
            height={bar}
            rx={3}
            fill={colors.primary}
            fillOpacity={position === data.length - 1 ? 1 : 0.22}
          />
        ))}
      </Svg>
      <View style={styles.labels}>
        {barLabels(labels, data.length).map((label, position) => (
          // oxlint-disable-next-line react/no-array-index-key
          <View key={position} style={styles.slot}>
            <Text style={[styles.label, position === data.length - 1 && styles.last]}>{label}</Text>
          </View>
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  labels: { flexDirection: 'row', height: 18, marginTop: 4 },
  // A label may be wider than its bar; the slots beside it are empty then.
  slot: { flex: 1, alignItems: 'center', overflow: 'visible' },
  // The names of many bars stand side by side.
  label: { width: 34, textAlign: 'center', fontFamily: fonts.display, fontSize: 10, color: colors.textMuted },
  last: { ...type.strongFigure, color: colors.primary },
});
