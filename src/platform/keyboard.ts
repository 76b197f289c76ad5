import { useKeyboardState } from 'react-native-keyboard-controller';

export type Keyboard = { visible: boolean; height: number };

/** The on-screen keyboard, inside modals too. */
export function useKeyboard(): Keyboard {
  const visible = useKeyboardState((state) => state.isVisible);
  const height = useKeyboardState((state) => state.height);
  return { visible, height };
}

export { KeyboardProvider } from 'react-native-keyboard-controller';
