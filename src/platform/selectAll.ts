import type { TextInputInstance } from 'react-native';

/** Marks the whole text of a field that has the focus, so that what is typed next replaces it. */
export const selectAll = (field: TextInputInstance, text: string): void => field.setSelection(0, text.length);

/** For a field whose text is replaced by what is typed first. */
export const selectOnEntry = { selectTextOnFocus: true };
