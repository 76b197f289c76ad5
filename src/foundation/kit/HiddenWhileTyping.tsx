import { StyleSheet, useWindowDimensions, View, type ViewProps } from 'react-native';
import { useKeyboard } from '../../platform/keyboard';

type Props = ViewProps & {
  /** It is hidden if there is less room above the keyboard. By default, what a header and a field need together. */
  leastHeight?: number;
};

/**
 * A header, or a bar with buttons, that moves out of the way while somebody types and there is little room above the
 * keyboard. It stays mounted, because it may contain an open sheet.
 */
export function HiddenWhileTyping({ leastHeight = 240, style, ...view }: Props) {
  const { height } = useWindowDimensions();
  const keyboard = useKeyboard();
  const hasRoom = !keyboard.visible || height - keyboard.height >= leastHeight;
  return <View {...view} style={[style, !hasRoom && styles.away]} />;
}

const styles = StyleSheet.create({ away: { position: 'absolute', top: -1000 } });
