import { fireEvent } from '@testing-library/react-native';
import type { TestInstance } from 'test-renderer';

/** Presses the phone's back button on the sheet that holds an element. */
export function backOutOf(element: TestInstance): Promise<void> {
  let sheet = element;
  while (sheet.parent && !sheet.props.onRequestClose) sheet = sheet.parent;
  return fireEvent(sheet, 'requestClose');
}
