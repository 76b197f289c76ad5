import { StyleSheet, View } from 'react-native';
import { colors, type } from '../look/tokens';
import { FitText } from './FitText';
import { Text } from './Text';

type Figure = {
  label: string;
  value: string;
  /** Green for money that came in, red for money that was lost. */
  tone?: 'good' | 'bad';
};

const TONES = { good: colors.success, bad: colors.danger };

type Props = {
  items: Figure[];
  /** For the main figures of a page. On a phone two of them fit side by side. */
  big?: boolean;
};

/** A row of labelled figures inside a card. */
export const FigureRow = ({ items, big = false }: Props) => (
  <View style={styles.row}>
    {items.map(({ label, value, tone }, index) => (
      <View key={label} style={[styles.figure, big ? styles.wide : !index && styles.first]}>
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
          // Words wrap to a second line instead of shrinking.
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
  // The first figure is money, which needs more room than a count.
  first: { flex: 1.3 },
  label: { ...type.label, color: colors.textMuted },
  value: { ...type.strongFigure, color: colors.text },
  words: { ...type.amount, lineHeight: 19 },
  bigWords: { ...type.total, lineHeight: 25 },
});
