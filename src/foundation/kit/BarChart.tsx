import { StyleSheet, View } from 'react-native';
import { Rect, Svg } from '../../platform/drawing';
import { colors, fonts, type } from '../look/tokens';
import { barHeights, barLabels } from './bars';
import { TightText } from './TightText';

type Props = { data: number[]; labels: string[] };

const HEIGHT = 110;

/** One bar for each day. The last day is highlighted. */
export function BarChart({ data, labels }: Props) {
  const slotWidth = 100 / data.length;
  return (
    <View>
      <Svg width="100%" height={HEIGHT} aria-hidden>
        {barHeights(data, HEIGHT).map((barHeight, index) => (
          <Rect
            // The bars are told apart only by their position.
            // oxlint-disable-next-line react/no-array-index-key
            key={index}
            x={`${(index + 0.14) * slotWidth}%`}
            y={HEIGHT - barHeight}
            width={`${slotWidth * 0.72}%`}
            height={barHeight}
            rx={3}
            fill={colors.primary}
            fillOpacity={index === data.length - 1 ? 1 : 0.22}
          />
        ))}
      </Svg>
      <View style={styles.labels}>
        {barLabels(labels, data.length).map((label, index) => (
          // oxlint-disable-next-line react/no-array-index-key
          <View key={index} style={styles.slot}>
            <TightText style={[styles.label, index === data.length - 1 && styles.last]}>{label}</TightText>
          </View>
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  labels: { flexDirection: 'row', minHeight: 18, marginTop: 4 },
  // A label may be wider than its bar, because only some of the bars have a label if there are many.
  slot: { flex: 1, alignItems: 'center', overflow: 'visible' },
  // Small letters, because many labels stand side by side.
  label: { width: 34, textAlign: 'center', fontFamily: fonts.display, fontSize: 10, color: colors.textMuted },
  last: { ...type.strongFigure, color: colors.primary },
});
