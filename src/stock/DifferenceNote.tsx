import { StyleSheet, View } from 'react-native';
import { Text } from '../foundation/kit/Text';
import { roundTo } from '../foundation/texts/numbers';
import { colors, radius, type } from '../foundation/look/tokens';
import { plainQty } from './godownRows';

type Props = {
  counted: number;
  system: number;
  /** One function for each case. It gets the difference, with a plus or minus sign, and returns the text. */
  words: Record<'same' | 'less' | 'more', (difference: string) => string>;
};

/** Shows how a count differs from the books. Renders nothing while the count is not a valid number. */
export function DifferenceNote({ counted, system, words }: Props) {
  if (!(counted >= 0)) return null;
  const difference = roundTo(counted - system, 3);
  const way = !difference ? 'same' : difference < 0 ? 'less' : 'more';
  const [color, backgroundColor] = LOOKS[way];
  return (
    <View style={[styles.note, { backgroundColor }]}>
      <Text accessibilityLiveRegion="polite" style={[styles.text, { color }]}>
        {words[way]((difference > 0 ? '+' : '') + plainQty(difference))}
      </Text>
    </View>
  );
}

const LOOKS = {
  same: [colors.successStrong, colors.successSoft],
  less: [colors.danger, colors.dangerSoft],
  more: [colors.primaryStrong, colors.primarySoft],
} as const;

const styles = StyleSheet.create({
  note: { padding: 12, borderRadius: radius.sm },
  text: { ...type.heading, textAlign: 'center' },
});
