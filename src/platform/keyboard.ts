import { createElement, type ReactNode } from 'react';
import type { TextInputInstance } from 'react-native';
import {
  KeyboardController,
  KeyboardEvents,
  KeyboardProvider as ControllerProvider,
  useKeyboardState,
} from 'react-native-keyboard-controller';
import { hasNativeModule } from './nativeLibrary';

export type Keyboard = { visible: boolean; height: number };

const hasController = hasNativeModule('KeyboardController');

function useNativeKeyboard(): Keyboard {
  const visible = useKeyboardState((state) => state.isVisible);
  const height = useKeyboardState((state) => state.height);
  return { visible, height };
}

const HIDDEN: Keyboard = { visible: false, height: 0 };

/** The `keyboardDismissMode` of lists. */
export const KEYBOARD_ON_DRAG = 'on-drag';

/** State of the on-screen keyboard, also in modals. Always hidden where the native library is missing. */
export const useKeyboard = hasController ? useNativeKeyboard : () => HIDDEN;

/** Whether the on-screen keyboard is open or opening. True where the native library is missing. */
export const isKeyboardOpen = (): boolean => !hasController || KeyboardController.isVisible();

const RETRY_MS = 100;
/** The tries are limited, because a phone with a hardware keyboard never shows the on-screen keyboard. */
const MAX_TRIES = 10;

/**
 * Focuses a field and shows the keyboard, even if the field has kept the focus and only the keyboard was closed. Android
 * ignores that for a window that has no focus yet, such as a modal that has just opened, so it is repeated. Returns a
 * function that stops the repeats.
 */
export function focusWithKeyboard(field: TextInputInstance | null): () => void {
  field?.focus();
  if (!hasController || !field) return () => {};
  let tries = 0;
  const timer = setInterval(() => {
    if (!field.isFocused() || tries === MAX_TRIES) stop();
    else KeyboardController.setFocusTo('current');
    tries += 1;
  }, RETRY_MS);
  // `KeyboardController.isVisible()` is of no use here, because it is still true while the keyboard of the page below a
  // new modal closes.
  const opening = KeyboardEvents.addListener('keyboardWillShow', stop);
  function stop(): void {
    clearInterval(timer);
    opening.remove();
  }
  return stop;
}

export const KeyboardProvider = ({ children }: { children: ReactNode }): ReactNode =>
  hasController ? createElement(ControllerProvider, null, children) : children;
