import { type ScaledSize, useWindowDimensions } from 'react-native';
import { useSafeAreaFrame, useSafeAreaInsets } from 'react-native-safe-area-context';

/**
 * The size of the app's pages. On a phone that is held sideways, they are narrower than its display, because the navigation
 * buttons and the camera are at its sides.
 */
export function usePageDimensions(): ScaledSize {
  const display = useWindowDimensions();
  const frame = useSafeAreaFrame();
  const { left, right } = useSafeAreaInsets();
  // The frame is empty if the native library does not answer.
  return { ...display, width: frame.width ? frame.width - left - right : display.width };
}
