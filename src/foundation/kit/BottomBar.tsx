import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { AnimatedView } from '../../platform/AnimatedView';
import { useKeyboard } from '../../platform/keyboard';
import { useInsets } from '../look/useInsets';
import { moveWithKeyboard } from './KeyboardShell';

type Props = {
  /** The least space below the buttons. */
  least?: number;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
};

/**
 * A bar with buttons at the bottom of the screen. It keeps them above the navigation buttons, but takes no room from the
 * page while the keyboard is open, because that covers the navigation buttons itself.
 */
export function BottomBar({ least = 12, style, children }: Props) {
  const insets = useInsets();
  const keyboard = useKeyboard();
  const space = Math.max(least, keyboard.visible ? 0 : insets.bottom);
  // Changes as slowly as the space for the keyboard. Otherwise the buttons would jump up before they follow it down.
  return <AnimatedView style={[moveWithKeyboard(space, keyboard.visible), style]}>{children}</AnimatedView>;
}
