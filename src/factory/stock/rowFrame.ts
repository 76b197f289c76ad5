import type { ViewStyle } from 'react-native';
import { itemLabel } from '../../catalogue/itemLabel';
import { isTablet } from '../../foundation/look/tablet';
import { colors } from '../../foundation/look/tokens';

const NAME = 19;
const SMALL = 17;
const PAD = 7;

/** So many letters of a name stand in one line beside a quantity's field, at the least. */
const LETTERS = isTablet ? 20 : 25;

/** How many lines a name gets: the grade stands at its end, and tells two rows of one product apart. */
export const nameLines = (item: Parameters<typeof itemLabel>[0]): number =>
  Math.min(4, Math.max(2, Math.ceil(itemLabel(item).length / LETTERS)));

/** A row with a name on so many lines, and smaller ones below it. */
export const rowHeight = (fontScale: number, names: number, lines: number): number => {
  const larger = isTablet ? 4 : 0;
  return Math.ceil(2 * PAD + (names * (NAME + larger) + lines * (SMALL + larger)) * fontScale);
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
