import { StyleSheet, useWindowDimensions, type ViewStyle } from 'react-native';
import { useKeyboard } from '../../platform/keyboard';

/** With less room above the keyboard, a header would usually leave none for the field. */
const LEAST_HEIGHT = 240;

/**
 * Moves a header, or a bar with buttons, out of the way while somebody types and there is little room above the keyboard. It stays mounted, because it may
 * contain an open sheet.
 */
export function useHeaderStyle(leastHeight = LEAST_HEIGHT): ViewStyle | undefined {
  const { height } = useWindowDimensions();
  const keyboard = useKeyboard();
  const hasRoom = !keyboard.visible || height - keyboard.height >= leastHeight;
  return hasRoom ? undefined : styles.away;
}

const styles = StyleSheet.create({ away: { position: 'absolute', top: -1000 } });
