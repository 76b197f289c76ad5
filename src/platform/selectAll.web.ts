import type { MouseEvent } from 'react';
import type { TextInputInstance } from 'react-native';

/** In a browser the field is an `<input>`. */
export const selectAll = (field: TextInputInstance): void => (field as unknown as HTMLInputElement).select();

let wasFocused = false;

/**
 * Selects the text at the click itself. react-native-web does so a moment later: a digit that was typed meanwhile
 * would be selected, too, and replaced by the next one.
 */
const SELECT_ON_CLICK = {
  onMouseDown: ({ currentTarget }: MouseEvent<HTMLInputElement>): void => {
    wasFocused = currentTarget === document.activeElement;
  },
  onClick: ({ currentTarget }: MouseEvent<HTMLInputElement>): void => {
    if (!wasFocused) currentTarget.select();
  },
};

export const selectOnFocusProps = () => SELECT_ON_CLICK;
