import { AppState } from 'react-native';

export const appState = {
  isInFront: (): boolean => AppState.currentState === 'active',

  /** Calls the listener with true when the app comes to the foreground, and with false for any other state. */
  subscribe(listener: (inFront: boolean) => void): () => void {
    const subscription = AppState.addEventListener('change', (state) => listener(state === 'active'));
    return () => subscription.remove();
  },
};
