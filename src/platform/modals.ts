import { Keyboard, Platform } from 'react-native';

export const modals = {
  /**
   * Whether a modal may open while the one around it is still opening. In a browser the modal whose animation ends last
   * takes the keyboard. Of two that open in the same frame, that can be the outer one, and the fields of the inner one
   * then take no typing.
   */
  openTogether: Platform.OS !== 'web',

  /**
   * Takes the focus from the fields below a modal that opens. Browsers do that by themselves. Up to Android 10, the
   * first tap in a scroll view of the modal would otherwise only take away the focus, and press nothing.
   */
  blurFieldsBelow(): void {
    if (Platform.OS !== 'web') Keyboard.dismiss();
  },
};
