import { StyleSheet } from 'react-native';
import { radius, type } from '../look/tokens';
import { Text } from './Text';

/** A status in a word or two, on a light tint of its colour. */
export const StateBadge = ({ text, tone }: { text: string; tone: string }) => (
  <Text numberOfLines={1} style={[styles.badge, { color: tone, backgroundColor: `${tone}1A` }]}>
    {text}
  </Text>
);

const styles = StyleSheet.create({
  badge: {
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: radius.field,
    overflow: 'hidden',
    ...type.badge,
  },
});
