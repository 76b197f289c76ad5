import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../foundation/kit/Icon';
import { ROSE } from '../foundation/kit/kitColors';
import { Text } from '../foundation/kit/Text';
import { elevation, fonts } from '../foundation/tokens';
import { useInsets } from '../foundation/useInsets';

/**
 * Reminds people on pages that have nothing to do with orders that some wait to be accepted. It stands
 * upright in the margin that pages leave, below the buttons of their heads, so that it covers none.
 */
export function PendingOrdersPill({ count, onPress }: { count: number; onPress: () => void }) {
  const { top } = useInsets();
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${count} pending orders`}
      // Not to the left, where a search is cleared.
      hitSlop={{ top: 4, bottom: 8 }}
      onPress={onPress}
      style={({ pressed }) => [styles.pill, { top: top + 66 }, pressed && styles.pressed]}
    >
      <Icon name="bell" size={14} color="#FFFFFF" />
      <View style={styles.dot} />
      <Text style={styles.count}>{count}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  pill: {
    ...elevation.sm,
    position: 'absolute',
    right: 0,
    alignItems: 'center',
    gap: 4,
    minWidth: 26,
    paddingHorizontal: 5,
    paddingVertical: 9,
    borderTopLeftRadius: 13,
    borderBottomLeftRadius: 13,
    backgroundColor: ROSE,
  },
  pressed: { opacity: 0.8 },
  dot: { width: 4, height: 4, borderRadius: 2, backgroundColor: '#FFFFFF' },
  count: { fontFamily: fonts.displayBold, fontSize: 13, color: '#FFFFFF' },
});
