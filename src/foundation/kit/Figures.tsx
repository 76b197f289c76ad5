import { StyleSheet, View } from 'react-native';
import { colors, type } from '../look/tokens';
import { FitText } from './FitText';
import { Text } from './Text';

type Figure = {
  label: string;
  value: string;
  /** Money that came in, or that was lost. */
  tone?: 'good' | 'bad';
};

const TONES = { good: colors.success, bad: colors.danger };

type Props = {
  items: Figure[];
  /** For the main figures of a page: two stand side by side on a phone. */ big?: boolean;
};

/** Figures inside a card, each below its name. */
export const Figures = ({ items, big = false }: Props) => (
  <View style={styles.row}>
    {items.map(({ label, value, tone }, nth) => (
      <View key={label} style={[styles.figure, big ? styles.wide : !nth && styles.first]}>
        <Text numberOfLines={1} style={styles.label}>
          {label}
        </Text>
        {/\d/.test(value) ? (
          <FitText
            text={value}
            size={big ? 19 : 14.5}
            style={[styles.value, !!tone && { color: TONES[tone] }]}
          />
        ) : (
          // Words need no smaller letters: they take a second line.
          <Text
            style={[styles.value, big ? styles.bigWords : styles.words, !!tone && { color: TONES[tone] }]}
          >
            {value}
          </Text>
        )}
      </View>
    ))}
  </View>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 10, rowGap: 12 },
  figure: { flex: 1, minWidth: 60, gap: 1 },
  wide: { minWidth: 130 },
  // Money comes first, and takes more room than counts.
  first: { flex: 1.3 },
  label: { ...type.label, color: colors.textMuted },
  value: { ...type.strongFigure, color: colors.text },
  words: { ...type.amount, lineHeight: 19 },
  bigWords: { ...type.total, lineHeight: 25 },
});
