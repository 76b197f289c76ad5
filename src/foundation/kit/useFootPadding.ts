import { useInsets } from '../look/useInsets';
import { useKeyboard } from '../../platform/keyboard';

/**
 * The space below the buttons in a bar at the bottom of the screen. It keeps them above the navigation buttons, but
 * takes no room from the page while the keyboard is open, because that covers the navigation buttons itself.
 */
export function useFootPadding(least = 12): number {
  const insets = useInsets();
  const keyboard = useKeyboard();
  return Math.max(least, keyboard.visible ? 0 : insets.bottom);
}
