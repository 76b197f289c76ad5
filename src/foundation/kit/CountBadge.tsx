import { StyleSheet, View } from 'react-native';
import { colors, fonts } from '../look/tokens';
import { ROSE } from './kitColors';
import { TightText } from './TightText';

type Props = { count: number | string; color?: string };

/** A count at the corner of a button, such as how many orders are waiting behind it. */
export const CountBadge = ({ count, color = ROSE }: Props) => (
  <View style={[styles.badge, { backgroundColor: color }]}>
    <TightText style={styles.count}>{count}</TightText>
  </View>
);

const styles = StyleSheet.create({
  badge: {
    pointerEvents: 'none',
    position: 'absolute',
    top: -5,
    right: -6,
    minWidth: 18,
    minHeight: 18,
    paddingHorizontal: 4,
    borderRadius: 9,
    borderWidth: 1.5,
    borderColor: colors.surface,
    alignItems: 'center',
    justifyContent: 'center',
  },
  // Small enough for two digits.
  count: { fontFamily: fonts.displayBold, fontSize: 9.5, lineHeight: 12, color: colors.white },
});
