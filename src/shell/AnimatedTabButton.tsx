import { useEffect, useRef } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import Animated, {
  useAnimatedStyle,
  useSharedValue,
  withSequence,
  withSpring,
  withTiming,
} from 'react-native-reanimated';
import { Icon } from '../foundation/kit/Icon';
import { ROSE } from '../foundation/kit/kitColors';
import { Text } from '../foundation/kit/Text';
import { colors, fonts } from '../foundation/tokens';
import type { Page } from './pages';

type Props = {
  tab: Page;
  active: boolean;
  badgeCount: number;
  onPress: () => void;
};

/** With the library's own mass of 4 it would swing for seconds. */
const SPRING = { damping: 13, stiffness: 220, mass: 1 };

/** A page's own accent at 12 % opacity, the app's blue at 10 %. */
const pillColor = (accent: string | undefined): string => (accent ? `${accent}1F` : `${colors.primary}1A`);

/** A tab jumps up a little when it is chosen. */
const jump = () => withSequence(withTiming(1.18, { duration: 100 }), withSpring(1, SPRING));

/** The library reads its code when an animation is first made: ahead of the first tap, which would wait for it. */
export const readyTabs = (): void => void jump();

export function AnimatedTabButton({ tab, active, badgeCount, onPress }: Props) {
  const { label, icon, iconSet, accent = colors.primary } = tab;
  const color = active ? accent : colors.textMuted;
  const scale = useSharedValue(1);
  const pill = useSharedValue(active ? 1 : 0);

  // The bar also comes back from behind the keyboard; only a change of tab moves the icon.
  const drawn = useRef(active);
  useEffect(() => {
    if (drawn.current === active) return;
    drawn.current = active;
    scale.set(active ? jump() : withSpring(1, SPRING));
    pill.set(withTiming(active ? 1 : 0, { duration: active ? 180 : 120 }));
  }, [active, scale, pill]);

  const iconLook = useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] }));
  const pillLook = useAnimatedStyle(() => ({ opacity: pill.get() }));

  return (
    <Pressable
      accessibilityRole="tab"
      accessibilityLabel={badgeCount > 0 ? `${label}, ${badgeCount} waiting` : label}
      aria-selected={active}
      onPress={onPress}
      style={styles.button}
    >
      <View style={styles.icon}>
        <Animated.View style={[styles.pill, { backgroundColor: pillColor(tab.accent) }, pillLook]} />
        <Animated.View style={iconLook}>
          <Icon name={icon} set={iconSet} size={iconSet === 'mci' ? 21 : 18} color={color} />
        </Animated.View>
        {badgeCount > 0 && (
          <View style={styles.badge}>
            <Text style={styles.count}>{badgeCount > 99 ? '99+' : badgeCount}</Text>
          </View>
        )}
      </View>
      <Text numberOfLines={1} style={[styles.label, { color }, active && styles.labelActive]}>
        {label}
      </Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 3,
    paddingHorizontal: 2,
    minHeight: 48,
  },
  icon: { width: 54, height: 28, alignItems: 'center', justifyContent: 'center' },
  pill: { ...StyleSheet.absoluteFill, borderRadius: 14 },
  badge: {
    position: 'absolute',
    top: -3,
    right: 4,
    minWidth: 17,
    height: 17,
    paddingHorizontal: 4,
    borderRadius: 9,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderColor: colors.surface,
    backgroundColor: ROSE,
  },
  count: { fontFamily: fonts.displayBold, fontSize: 9, lineHeight: 12, color: '#FFFFFF' },
  label: { fontFamily: fonts.bodyMedium, fontSize: 10.5, lineHeight: 14 },
  labelActive: { fontFamily: fonts.bodyBold },
});
