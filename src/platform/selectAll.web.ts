import type { MouseEvent } from 'react';
import type { TextInputInstance } from 'react-native';

/** Here the field is the browser's own. */
export const selectAll = (field: TextInputInstance): void => (field as unknown as HTMLInputElement).select();

let wasInside = false;

/** At the click itself: react-native-web does it a moment later, and a digit typed by then was replaced by the next one. */
export const selectOnEntry = {
  onMouseDown: ({ currentTarget }: MouseEvent<HTMLInputElement>): void => {
    wasInside = currentTarget === document.activeElement;
  },
  onClick: ({ currentTarget }: MouseEvent<HTMLInputElement>): void => {
    if (!wasInside) currentTarget.select();
  },
};
