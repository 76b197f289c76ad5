import type { DimensionValue } from 'react-native';
import { colors, radius } from '../../foundation/look/tokens';
import { AnimatedView } from '../../platform/AnimatedView';

type Props = { height: number; width?: DimensionValue };

const PULSE = {
  animationName: { from: { opacity: 0.45 }, to: { opacity: 1 } },
  animationDuration: 650,
  animationIterationCount: 'infinite',
  animationDirection: 'alternate',
} as const;

export const Skeleton = ({ height, width = '100%' }: Props) => (
  <AnimatedView
    accessibilityRole="progressbar"
    accessibilityLabel="Loading…"
    style={[{ height, width, borderRadius: radius.field, backgroundColor: colors.border }, PULSE]}
  />
);
