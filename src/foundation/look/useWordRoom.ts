import { useWindowDimensions, type ViewStyle } from 'react-native';

/** The room that an icon and a long word need in letters of ordinary size. */
const WORD_ROOM = 100;

/**
 * For a part of a row that takes the free width. If the phone's letters are large, it keeps enough of that width for
 * whole words, and whatever no longer fits beside it moves to the next line. The row needs `flexWrap: 'wrap'`.
 * Ordinary letters need nothing.
 */
export function useWordRoom(): ViewStyle | false {
  const { fontScale } = useWindowDimensions();
  return fontScale > 1 && { minWidth: WORD_ROOM * fontScale };
}
