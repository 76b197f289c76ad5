import { StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { colors } from '../../foundation/look/tokens';
import { AnimatedView, cubicBezier } from '../../platform/AnimatedView';

/** An easing curve that overshoots a little and settles back. */
export const BOUNCE_EASING = cubicBezier(0.34, 1.56, 0.64, 1);

const grow = (from: object, delay: number, duration: number) => ({
  animationName: { from, to: { opacity: 1, transform: [{ rotate: '0deg' }, { scale: 1 }] } },
  animationDelay: delay,
  animationDuration: duration,
  animationTimingFunction: BOUNCE_EASING,
  animationFillMode: 'both' as const,
});

const DISC = grow({ opacity: 0, transform: [{ rotate: '0deg' }, { scale: 0.4 }] }, 80, 360);
const TICK = grow({ opacity: 0, transform: [{ rotate: '-25deg' }, { scale: 0.2 }] }, 260, 320);

const burst = (from: object, to: object) => ({
  animationName: { from: { ...from, opacity: 0.9 }, to: { ...to, opacity: 0 } },
  animationDelay: 220,
  animationDuration: 650,
  animationTimingFunction: cubicBezier(0.1, 0.7, 0.3, 1),
  animationFillMode: 'both' as const,
});

const RING = burst({ transform: [{ scale: 1 }] }, { transform: [{ scale: 1.9 }] });

const DOTS = [0, 60, 120, 180, 240, 300].map((angle) => ({
  color: angle % 120 === 0 ? colors.coDue : colors.coGreen,
  flight: burst(
    { transform: [{ rotate: `${angle}deg` }, { translateY: -26 }] },
    { transform: [{ rotate: `${angle}deg` }, { translateY: -62 }] },
  ),
}));

/** The animated green tick of a finished sale. */
export function SaleTick() {
  return (
    <View aria-hidden style={styles.place}>
      <AnimatedView style={[styles.ring, RING]} />
      {DOTS.map(({ color, flight }, index) => (
        <AnimatedView key={index} style={[styles.dot, { backgroundColor: color }, flight]} />
      ))}
      <AnimatedView style={[styles.disc, DISC]}>
        <AnimatedView style={TICK}>
          <Icon name="check" size={38} color={colors.white} />
        </AnimatedView>
      </AnimatedView>
    </View>
  );
}

const styles = StyleSheet.create({
  place: { width: 84, height: 84, alignItems: 'center', justifyContent: 'center' },
  ring: {
    position: 'absolute',
    width: 68,
    height: 68,
    borderRadius: 34,
    borderWidth: 3,
    borderColor: colors.coGreen,
  },
  dot: { position: 'absolute', width: 8, height: 8, borderRadius: 4 },
  disc: {
    width: 68,
    height: 68,
    borderRadius: 34,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.coGreen,
  },
});
