import { StyleSheet, View } from 'react-native';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';

type Bar = {
  label: string;
  value: number;
  /** The value as people read it. */
  figure: string;
  /** What else there is to know, each on a line of its own. */
  notes?: string[];
  /** What the others lead to. */
  isGoal?: boolean;
};

/** Bars one under the other, each with its own name and figure: the longest is the largest. */
export function BarList({ bars }: { bars: Bar[] }) {
  const longest = Math.max(...bars.map(({ value }) => value));
  return (
    <View style={styles.list}>
      {bars.map(({ label, value, figure, notes = [], isGoal = false }, place) => (
        // Two channels may have the same name.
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
  // Even a little is more than nothing.
  bar: { height: 12, minWidth: 3, borderRadius: 4, backgroundColor: colors.primaryStrong },
  note: { ...type.label, color: colors.textSecondary },
});
