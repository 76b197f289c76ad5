import type { TextInputInstance } from 'react-native';
import { KeyboardController, useKeyboardState } from 'react-native-keyboard-controller';

export type Keyboard = { visible: boolean; height: number };

/** The on-screen keyboard, inside modals too. */
export function useKeyboard(): Keyboard {
  const visible = useKeyboardState((state) => state.isVisible);
  const height = useKeyboardState((state) => state.height);
  return { visible, height };
}

const ASK_EVERY_MS = 100;
/** A phone with a keyboard of its own never shows one. */
const TIMES = 10;

/**
 * Gives a field the focus and its keyboard; answers how to stop. The system shows no keyboard for a
 * window that it has not turned to yet, which a modal that has just come up cannot know: it asks again.
 */
export function focusWithKeyboard(field: TextInputInstance): () => void {
  field.focus();
  let asked = 0;
  const asking = setInterval(() => {
    if (KeyboardController.isVisible() || !field.isFocused() || asked === TIMES) clearInterval(asking);
    else KeyboardController.setFocusTo('current');
    asked += 1;
  }, ASK_EVERY_MS);
  return () => clearInterval(asking);
}

export { KeyboardProvider } from 'react-native-keyboard-controller';
