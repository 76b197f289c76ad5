import { ToastAndroid } from 'react-native';

/** Android's own toasts, which stay visible when the app goes to the background or restarts. */
export const systemToast = {
  show: (text: string, stay: 'short' | 'long' = 'short'): void =>
    ToastAndroid.show(text, stay === 'long' ? ToastAndroid.LONG : ToastAndroid.SHORT),
};
