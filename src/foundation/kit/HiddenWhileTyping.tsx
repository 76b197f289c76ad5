import { StyleSheet, useWindowDimensions, View, type ViewProps } from 'react-native';
import { useKeyboard } from '../../platform/keyboard';

/** With less room above the keyboard, as on small phones and on tablets in landscape, the fields need all of it. */
const LEAST_HEIGHT = 420;

/**
 * A header, or a bar with buttons, that moves out of the way while somebody types and there is little room above the
 * keyboard. It stays mounted, because it may contain an open sheet.
 */
export function HiddenWhileTyping({ style, ...view }: ViewProps) {
  const { height } = useWindowDimensions();
  const keyboard = useKeyboard();
  const hasRoom = !keyboard.visible || height - keyboard.height >= LEAST_HEIGHT;
  return <View {...view} style={[style, !hasRoom && styles.away]} />;
}

const styles = StyleSheet.create({ away: { position: 'absolute', top: -1000 } });
