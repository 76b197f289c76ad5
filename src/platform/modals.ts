import { Platform } from 'react-native';

export const modals = {
  /**
   * Whether a modal may open while the one around it is still opening. In a browser the modal whose animation ends last
   * takes the keyboard. Of two that open in the same frame, that can be the outer one, and the fields of the inner one
   * then take no typing.
   */
  openTogether: Platform.OS !== 'web',
};
