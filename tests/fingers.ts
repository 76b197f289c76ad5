import { fireEvent, screen } from '@testing-library/react-native';

/** Presses the button of this name, which is there already. */
export const press = (name: string | RegExp): Promise<void> =>
  fireEvent.press(screen.getByRole('button', { name }));

export const type = (label: string, text: string): Promise<void> =>
  fireEvent.changeText(screen.getByLabelText(label), text);
