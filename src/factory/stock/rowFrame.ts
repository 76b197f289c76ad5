import type { ViewStyle } from 'react-native';
import { isTablet } from '../../foundation/tablet';
import { colors } from '../../foundation/tokens';

const NAME = 19;
const SMALL = 17;
const PAD = 7;

/** A row with a name on at most two lines, and so many smaller ones below it. */
export const rowHeight = (fontScale: number, lines: number): number => {
  const larger = isTablet ? 4 : 0;
  return Math.ceil(2 * PAD + (2 * (NAME + larger) + lines * (SMALL + larger)) * fontScale);
};

export const rowFrame: ViewStyle = {
  flex: 1,
  flexDirection: 'row',
  alignItems: 'center',
  gap: 10,
  paddingHorizontal: 10,
  borderRadius: 12,
  borderWidth: 1,
  borderColor: colors.border,
  backgroundColor: colors.surface,
};
