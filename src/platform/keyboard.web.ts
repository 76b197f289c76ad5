import { type ReactNode, useSyncExternalStore } from 'react';
import type { TextInputInstance } from 'react-native';
import type { Keyboard } from './keyboard';

let keyboard: Keyboard = { visible: false, height: 0 };
const listeners = new Set<() => void>();

/** Browsers lift the focused field by themselves, so the keyboard stays down unless a test raises it. */
export function setKeyboard(next: Keyboard): void {
  keyboard = next;
  for (const listener of [...listeners]) listener();
}

/** A browser's list takes the focus from its field however it came to scroll, also when it did so for that field. */
export const KEYBOARD_ON_DRAG = 'none';

export function useKeyboard(): Keyboard {
  return useSyncExternalStore(
    (listener) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    () => keyboard,
    () => keyboard,
  );
}

export function focusWithKeyboard(field: TextInputInstance): () => void {
  field.focus();
  return () => {};
}

export const KeyboardProvider = ({ children }: { children: ReactNode }): ReactNode => children;
