import { StyleSheet, View, type ViewStyle } from 'react-native';
import type { Sizes } from './MovingView';

/** A browser moves things by its style sheet alone: with a script between, a tap on a tab took it half as long again. */
export const MovingView = View;

const moves = (animationKeyframes: object, ms: number, animationTimingFunction: string): ViewStyle =>
  StyleSheet.create({
    moves: { animationKeyframes, animationDuration: `${ms}ms`, animationTimingFunction } as ViewStyle,
  }).moves;

export const comeIn = (distance: number, ms: number): ViewStyle =>
  moves(
    { from: { opacity: 0, transform: `translateX(${distance}px)` } },
    ms,
    'cubic-bezier(0.33, 1, 0.68, 1)',
  );

export const pulse = (sizes: Sizes, ms: number): ViewStyle =>
  moves(
    Object.fromEntries(
      Object.entries(sizes).map(([step, scale]) => [step, { transform: `scale(${scale})` }]),
    ),
    ms,
    'ease-in-out',
  );
