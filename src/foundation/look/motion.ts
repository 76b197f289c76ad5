import { linear } from '../../platform/AnimatedView';

/** The easing curve of a spring with tension 70 and friction 9, over 450 ms. */
export const SPRING_MS = 450;
export const SPRING_EASING = linear(
  ...[0, 0.115, 0.342, 0.573, 0.758, 0.887, 0.965, 1.006, 1.022, 1.025, 1.021, 1.015, 1.01, 1.005, 1.002, 1],
);

/** The entrance of a menu that opens over the page. */
export const POP_IN = {
  animationName: [
    { from: { opacity: 0 }, to: { opacity: 1 } },
    { from: { transform: [{ scale: 0.92 }] }, to: { transform: [{ scale: 1 }] } },
  ],
  animationDuration: [110, SPRING_MS],
  animationTimingFunction: ['ease-out' as const, SPRING_EASING],
};

/** Blinks for as long as it is applied, to mark something that is live. */
export const BLINK = {
  animationName: { from: { opacity: 1 }, to: { opacity: 0.25 } },
  animationDuration: 600,
  animationDirection: 'alternate',
  animationIterationCount: 'infinite',
  animationTimingFunction: 'ease-in-out',
} as const;
