import { StyleSheet, View, type ViewStyle } from 'react-native';
import type { Sizes } from './MovingView';

/** A browser moves things by its style sheet alone: with a script between, a tap on a tab took it half as long again. */
export const MovingView = View;

export const pulse = (sizes: Sizes, ms: number): ViewStyle =>
  StyleSheet.create({
    pulse: {
      animationKeyframes: Object.fromEntries(
        Object.entries(sizes).map(([step, scale]) => [step, { transform: `scale(${scale})` }]),
      ),
      animationDuration: `${ms}ms`,
      animationTimingFunction: 'ease-in-out',
    } as ViewStyle,
  }).pulse;
