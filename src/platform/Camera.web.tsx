import { useState, useSyncExternalStore } from 'react';
import { StyleSheet, Text, TextInput, View } from 'react-native';
import type { CameraPermission, CodeCameraProps } from './Camera';

let granted: boolean | null = true;
const listeners = new Set<() => void>();

/**
 * Sets the camera permission as the phone's settings would, for tests. Null: the phone has not reported it yet.
 */
export function setCameraPermission(next: boolean | null): void {
  granted = next;
  for (const listener of [...listeners]) listener();
}

export function useCameraPermission(): CameraPermission {
  const now = useSyncExternalStore(
    (listener) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    () => granted,
    () => granted,
  );
  return {
    granted: now,
    blocked: false,
    ask: async () => {
      setCameraPermission(true);
      return true;
    },
  };
}

/** In a browser, a barcode is typed and reported with Enter instead of being scanned. */
export function CodeCamera({ onCode, style }: CodeCameraProps) {
  const [text, setText] = useState('');
  return (
    <View style={[styles.picture, style]}>
      <View style={styles.entry}>
        <Text style={styles.hint}>No camera here: type a code and press Enter</Text>
        <TextInput
          accessibilityLabel="Code in front of the camera"
          style={styles.input}
          value={text}
          onChangeText={setText}
          placeholder="Code"
          placeholderTextColor="#94A3B8"
          submitBehavior="submit"
          onSubmitEditing={() => {
            setText('');
            onCode(text);
          }}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  picture: { backgroundColor: '#1E293B', justifyContent: 'flex-end' },
  entry: { alignItems: 'center', gap: 6, paddingBottom: 76 },
  hint: { color: '#CBD5E1', fontSize: 12 },
  input: {
    width: 220,
    height: 40,
    borderRadius: 10,
    paddingHorizontal: 12,
    backgroundColor: '#FFFFFF',
    color: '#0F172A',
    fontSize: 15,
    textAlign: 'center',
  },
});
