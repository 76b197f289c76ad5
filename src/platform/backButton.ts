import { BackHandler } from 'react-native';

export const backButton = {
  /** The listener returns whether it handled the press. If none does, the app closes. */
  subscribe(listener: () => boolean): () => void {
    const subscription = BackHandler.addEventListener('hardwareBackPress', listener);
    return () => subscription.remove();
  },
};
