import type { TextInputInstance } from 'react-native';

/** Here the field is the browser's own. */
export const selectAll = (field: TextInputInstance): void => (field as unknown as HTMLInputElement).select();
