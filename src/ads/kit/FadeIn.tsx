import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { AnimatedView, cubicBezier } from '../../platform/AnimatedView';

type Props = {
  /** In milliseconds. Different delays make sections appear one after another. */
  delay?: number;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
};

const RISE = {
  animationName: {
    from: { opacity: 0, transform: [{ translateY: 8 }] },
    to: { opacity: 1, transform: [{ translateY: 0 }] },
  },
  animationDuration: 320,
  animationTimingFunction: cubicBezier(1 / 3, 1, 2 / 3, 1),
  animationFillMode: 'both',
} as const;

/** Fades in and rises slightly when it is first shown. */
export const FadeIn = ({ delay = 0, style, children }: Props) => (
  <AnimatedView style={[style, RISE, { animationDelay: delay }]}>{children}</AnimatedView>
);
