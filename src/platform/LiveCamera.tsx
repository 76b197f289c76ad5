import { CameraView, type CameraViewProps } from 'expo-camera';
import { type Ref, useEffect, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { appState } from './appState';

/** Live picture of the back camera, or a message while another app uses the camera. */
export function LiveCamera({ style, ...camera }: CameraViewProps & { ref?: Ref<CameraView> }) {
  const [isBusy, setIsBusy] = useState(false);
  // Try again when this app returns to the foreground: the other app may have been closed.
  useEffect(() => appState.subscribe((inFront) => inFront && setIsBusy(false)), []);

  if (!isBusy) {
    return <CameraView {...camera} style={style} facing="back" onMountError={() => setIsBusy(true)} />;
  }
  return (
    <View style={[styles.busy, style]} accessibilityRole="alert">
      <Text style={styles.text}>The camera does not start. Maybe another app is using it.</Text>
      <Pressable accessibilityRole="button" style={styles.again} onPress={() => setIsBusy(false)}>
        <Text style={styles.text}>Retry</Text>
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  busy: { alignItems: 'center', justifyContent: 'center', gap: 14, padding: 32, backgroundColor: '#0B1220' },
  text: { color: '#FFFFFF', fontSize: 15, textAlign: 'center' },
  again: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: 22,
    borderRadius: 12,
    backgroundColor: 'rgba(255, 255, 255, 0.14)',
  },
});
