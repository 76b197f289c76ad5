import { type ReactNode, useSyncExternalStore } from 'react';
import type { TextInputInstance } from 'react-native';
import type { Keyboard } from './keyboard';

let keyboard: Keyboard = { visible: false, height: 0 };
const listeners = new Set<() => void>();

/**
 * Sets the keyboard's state in tests. In browsers the keyboard always counts as hidden, because they scroll to the
 * focused field by themselves.
 */
export function setKeyboard(next: Keyboard): void {
  keyboard = next;
  for (const listener of [...listeners]) listener();
}

/**
 * With "on-drag" a browser would take the focus from a field at every scroll, even the one that brings the field
 * into view.
 */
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

export const isKeyboardOpen = (): boolean => true;

export function focusWithKeyboard(field: TextInputInstance | null): () => void {
  field?.focus();
  return () => {};
}

export const KeyboardProvider = ({ children }: { children: ReactNode }): ReactNode => children;
