import { StyleSheet, useWindowDimensions, type ViewStyle } from 'react-native';
import { useKeyboard } from '../../platform/keyboard';

/** With less room above the keyboard, a header would leave none for the field. */
const LEAST_HEIGHT_WITH_HEADER = 240;

/**
 * Moves a header out of the way while somebody types on a phone that is held sideways. It stays mounted, because it may
 * contain an open sheet.
 */
export function useHeaderStyle(): ViewStyle | undefined {
  const { height } = useWindowDimensions();
  const keyboard = useKeyboard();
  const hasRoom = !keyboard.visible || height - keyboard.height >= LEAST_HEIGHT_WITH_HEADER;
  return hasRoom ? undefined : styles.away;
}

const styles = StyleSheet.create({ away: { position: 'absolute', top: -1000 } });
