import { AppState } from 'react-native';

/** Whether the app is in front, and a call at each change of that. */
export const appState = {
  isInFront: (): boolean => AppState.currentState === 'active',

  /** The listener hears true on a return to the front and false on any other state. */
  subscribe(listener: (inFront: boolean) => void): () => void {
    const subscription = AppState.addEventListener('change', (state) => listener(state === 'active'));
    return () => subscription.remove();
  },
};
