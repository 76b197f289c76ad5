import { ToastAndroid } from 'react-native';

/** The phone's own short notes, which outlive a restart of the script layer. */
export const systemToast = {
  short: (text: string): void => ToastAndroid.show(text, ToastAndroid.SHORT),
  long: (text: string): void => ToastAndroid.show(text, ToastAndroid.LONG),
};
