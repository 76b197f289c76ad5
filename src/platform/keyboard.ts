import { createElement, type ReactNode } from 'react';
import type { TextInputInstance } from 'react-native';
import {
  KeyboardController,
  KeyboardProvider as ControllerProvider,
  useKeyboardState,
} from 'react-native-keyboard-controller';
import { hasLibrary } from './nativeLibrary';

export type Keyboard = { visible: boolean; height: number };

const hasController = hasLibrary('KeyboardController');

function useController(): Keyboard {
  const visible = useKeyboardState((state) => state.isVisible);
  const height = useKeyboardState((state) => state.height);
  return { visible, height };
}

const DOWN: Keyboard = { visible: false, height: 0 };

/** What a list does with the keyboard while a finger drags it. */
export const KEYBOARD_ON_DRAG = 'on-drag';

/** The on-screen keyboard, inside modals too. Without its library nothing makes room for it. */
export const useKeyboard = hasController ? useController : () => DOWN;

const ASK_EVERY_MS = 100;
/** A phone with a keyboard of its own never shows one. */
const TIMES = 10;

/**
 * Gives a field the focus and its keyboard; answers how to stop. The system shows no keyboard for a
 * window that it has not turned to yet, which a modal that has just come up cannot know: it asks again.
 */
export function focusWithKeyboard(field: TextInputInstance): () => void {
  field.focus();
  if (!hasController) return () => {};
  let asked = 0;
  const asking = setInterval(() => {
    if (KeyboardController.isVisible() || !field.isFocused() || asked === TIMES) clearInterval(asking);
    else KeyboardController.setFocusTo('current');
    asked += 1;
  }, ASK_EVERY_MS);
  return () => clearInterval(asking);
}

export const KeyboardProvider = ({ children }: { children: ReactNode }): ReactNode =>
  hasController ? createElement(ControllerProvider, null, children) : children;
