import Animated, { css, cubicBezier, type CSSAnimationProperties } from 'react-native-reanimated';

/** Moves and fades as the transitions and animations in its style say. */
export const MovingView = Animated.View;

/** The size at each step of the way. */
export type Sizes = Record<`${number}%`, number>;

/** Fades in while it comes to its place from so far to the right. */
export const comeIn = (distance: number, ms: number): CSSAnimationProperties => ({
  animationName: css.keyframes({ from: { opacity: 0, transform: [{ translateX: distance }] } }),
  animationDuration: ms,
  animationTimingFunction: cubicBezier(0.33, 1, 0.68, 1),
});

/** Grows and shrinks once. Read with the code, not when it first runs. */
export const pulse = (sizes: Sizes, ms: number): CSSAnimationProperties => ({
  animationName: css.keyframes(
    Object.fromEntries(Object.entries(sizes).map(([step, scale]) => [step, { transform: [{ scale }] }])),
  ),
  animationDuration: ms,
  animationTimingFunction: 'ease-in-out',
});
