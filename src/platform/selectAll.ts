import type { TextInputInstance } from 'react-native';

/** Selects the whole text of a focused field, so that typing replaces it. */
export const selectAll = (field: TextInputInstance, text: string): void => field.setSelection(0, text.length);

/**
 * Props of a field whose text is selected when it gets the focus. While it has the focus, they are off: Android would
 * select the text once more when the field changes its size, such as when a button appears beside it after the first
 * letter. The second letter would then replace the first.
 */
export const selectOnFocusProps = (isFocused: boolean) => ({ selectTextOnFocus: !isFocused });
