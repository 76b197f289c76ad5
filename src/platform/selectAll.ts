import type { TextInputInstance } from 'react-native';

/** Selects the whole text of a focused field, so that typing replaces it. */
export const selectAll = (field: TextInputInstance, text: string): void => field.setSelection(0, text.length);

/** Props of a field whose text is selected when it gets the focus. */
export const selectOnFocusProps = { selectTextOnFocus: true };
