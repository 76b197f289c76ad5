import { StyleSheet } from 'react-native';
import { Text } from '../../foundation/kit/Text';
import { fonts } from '../../foundation/tokens';

/** A state in one word. */
export const StatusPill = ({ text, color }: { text: string; color: string }) => (
  <Text style={[styles.pill, { color, backgroundColor: `${color}1A` }]}>{text.toUpperCase()}</Text>
);

const styles = StyleSheet.create({
  pill: {
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: 10,
    overflow: 'hidden',
    fontFamily: fonts.bodyBold,
    fontSize: 11.5,
  },
});
