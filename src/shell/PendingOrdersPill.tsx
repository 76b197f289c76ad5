import { Pressable, StyleSheet, View } from 'react-native';
import { Icon } from '../foundation/kit/Icon';
import { ROSE } from '../foundation/kit/kitColors';
import { Text } from '../foundation/kit/Text';
import { elevation, fonts, SCREEN_X } from '../foundation/tokens';
import { useInsets } from '../foundation/useInsets';

/** Reminds people on pages that have nothing to do with orders that some wait to be accepted. */
export function PendingOrdersPill({ count, onPress }: { count: number; onPress: () => void }) {
  const { top } = useInsets();
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${count} pending orders`}
      // Above it the pages have buttons of their own.
      hitSlop={{ left: 10, right: 10, bottom: 12 }}
      onPress={onPress}
      style={({ pressed }) => [styles.pill, { top: top + 46 }, pressed && styles.pressed]}
    >
      <Icon name="bell" size={15} color="#FFFFFF" />
      <View style={styles.dot} />
      <Text style={styles.count}>{count}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  pill: {
    ...elevation.sm,
    position: 'absolute',
    right: SCREEN_X,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    height: 30,
    paddingHorizontal: 12,
    borderRadius: 15,
    backgroundColor: ROSE,
  },
  pressed: { opacity: 0.8 },
  dot: { width: 5, height: 5, borderRadius: 3, backgroundColor: '#FFFFFF' },
  count: { fontFamily: fonts.displayBold, fontSize: 15, color: '#FFFFFF' },
});
