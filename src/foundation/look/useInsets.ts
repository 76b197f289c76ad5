import { useContext } from 'react';
import {
  type EdgeInsets,
  initialWindowMetrics,
  type Metrics,
  SafeAreaInsetsContext,
} from 'react-native-safe-area-context';

const NONE: EdgeInsets = { top: 0, right: 0, bottom: 0, left: 0 };

/** The safe area as known when the app starts, so that the first render does not wait for it to be measured. */
export const initialSafeAreaMetrics: Metrics = initialWindowMetrics ?? {
  insets: NONE,
  frame: { x: 0, y: 0, width: 0, height: 0 },
};

/** What the phone's status and navigation bars cover of the screen. Zero outside a SafeAreaProvider. */
export const useInsets = (): EdgeInsets => useContext(SafeAreaInsetsContext) ?? NONE;
