import { StyleSheet, View } from 'react-native';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';

type Bar = {
  label: string;
  value: number;
  /** The value as it is shown, for example "₹1,200". */
  figure: string;
  /** Lines of text below the bar. */
  notes?: string[];
  /** Draws the bar in green, for the last step of a funnel. */
  isGoal?: boolean;
};

/** A horizontal bar chart. The largest value takes the full width. */
export function BarList({ bars }: { bars: Bar[] }) {
  const longest = Math.max(...bars.map(({ value }) => value));
  return (
    <View style={styles.list}>
      {bars.map(({ label, value, figure, notes = [], isGoal = false }, place) => (
        // Two bars can have the same label, so the index is the key.
        // oxlint-disable-next-line react/no-array-index-key
        <View key={place} style={styles.entry}>
          <View style={styles.words}>
            <Text style={styles.label}>{label}</Text>
            <Text style={[styles.figure, isGoal && { color: colors.successStrong }]}>{figure}</Text>
          </View>
          <View aria-hidden style={styles.track}>
            {value > 0 && (
              <View
                style={[
                  styles.bar,
                  { width: `${(value / longest) * 100}%` },
                  isGoal && { backgroundColor: colors.successStrong },
                ]}
              />
            )}
          </View>
          {notes.map((note) => (
            <Text key={note} style={styles.note}>
              {note}
            </Text>
          ))}
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  list: { gap: 16 },
  entry: { gap: 4 },
  words: { flexDirection: 'row', alignItems: 'flex-end', gap: 12 },
  label: { flex: 1, ...type.name, color: colors.text },
  figure: { ...type.price, color: colors.text },
  track: { height: 12, borderRadius: 4, backgroundColor: colors.bgDeep, overflow: 'hidden' },
  // A small value still shows a sliver, unlike 0.
  bar: { height: 12, minWidth: 3, borderRadius: 4, backgroundColor: colors.primaryStrong },
  note: { ...type.label, color: colors.textSecondary },
});
