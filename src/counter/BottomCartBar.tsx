import { Pressable, StyleSheet, View } from 'react-native';
import { useFloatingButtonSpace } from '../foundation/look/floatingButtonSpace';
import { FitText } from '../foundation/kit/FitText';
import { Icon } from '../foundation/kit/Icon';
import { Text } from '../foundation/kit/Text';
import { wholeRupees } from '../foundation/texts/amounts';
import { colors, elevation, radius, type } from '../foundation/look/tokens';
import { haptics } from '../platform/haptics';
import { usePOSStore } from './cart/cartStore';
import { AnimatedView, SlidingInView } from '../platform/AnimatedView';

type Props = { onOpenCart: () => void };

const BOTTOM_MARGIN = 12;

/** A bar that floats over the counter while the active bill has goods. A tap opens the bill's cart. */
export function BottomCartBar({ onOpenCart }: Props) {
  // Where the counter is shown without tabs, the round menu button would otherwise cover this bar.
  const floatingRoom = useFloatingButtonSpace();
  const isEmpty = usePOSStore((state) => state.getItemsCount() <= 0);
  if (isEmpty) return null;
  return (
    <SlidingInView from="below" style={[styles.place, { bottom: BOTTOM_MARGIN + floatingRoom }]}>
      <CartBar onOpenCart={onOpenCart} />
    </SlidingInView>
  );
}

/** A separate component, so that a change of the cart does not re-render the animated view around it. */
function CartBar({ onOpenCart }: Props) {
  const count = usePOSStore((state) => state.getItemsCount());
  const total = wholeRupees(usePOSStore((state) => state.getTotalAmount()));
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`Open cart: ${count} ${count === 1 ? 'item' : 'items'}, ${total}`}
      onPress={() => {
        haptics.medium();
        onOpenCart();
      }}
      style={({ pressed }) => [styles.bar, pressed && styles.pressed]}
    >
      {/* The key restarts the animation whenever the count changes. */}
      <AnimatedView key={count} style={[styles.badge, POP]}>
        <Text style={styles.count}>{count}</Text>
      </AnimatedView>
      <View style={styles.sum}>
        <FitText text={total} size={TOTAL_SIZE} style={styles.total} />
      </View>
      <View style={styles.checkout}>
        <Text style={styles.checkoutText}>CHECKOUT</Text>
        <Icon name="chevron-right" size={18} color={colors.white} />
      </View>
    </Pressable>
  );
}

const TOTAL_SIZE = 21;

const scaled = (scale: number) => ({ transform: [{ scale }] });

/** The badge grows within 100 ms, then swings back like a spring with damping 10 and stiffness 220. */
const POP = {
  animationName: {
    '0%': scaled(1),
    '10%': scaled(1.28),
    '32%': scaled(0.91),
    '55%': scaled(1.03),
    '78%': scaled(0.99),
    '100%': scaled(1),
  },
  animationDuration: 1000,
  animationTimingFunction: 'ease-in-out' as const,
};

const styles = StyleSheet.create({
  place: { position: 'absolute', left: 18, right: 18 },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    height: 60,
    paddingLeft: 11,
    paddingRight: 8,
    borderRadius: radius.md,
    backgroundColor: colors.text,
    ...elevation.md,
    shadowOpacity: 0.28,
  },
  pressed: { opacity: 0.9 },
  badge: {
    minWidth: 38,
    height: 38,
    paddingHorizontal: 6,
    borderRadius: 19,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.primary,
  },
  count: { ...type.amount, color: colors.white },
  sum: { flex: 1, minWidth: 0 },
  total: { ...type.strongFigure, color: colors.white },
  checkout: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    height: 44,
    paddingLeft: 16,
    paddingRight: 10,
    borderRadius: radius.sm,
    backgroundColor: colors.coGreenStrong,
  },
  checkoutText: { ...type.button, letterSpacing: 0.6, color: colors.white },
});
