import { BackHandler } from 'react-native';

export const backButton = {
  /** The listener answers whether it took the press; one that nobody takes closes the app. */
  subscribe(listener: () => boolean): () => void {
    const subscription = BackHandler.addEventListener('hardwareBackPress', listener);
    return () => subscription.remove();
  },
};
