import { ToastAndroid } from 'react-native';

/** The phone's own short notes, which stay when the app goes to the back or restarts. */
export const systemToast = {
  show: (text: string, stay: 'short' | 'long' = 'short'): void =>
    ToastAndroid.show(text, stay === 'long' ? ToastAndroid.LONG : ToastAndroid.SHORT),
};
