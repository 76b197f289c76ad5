import { useEffect, useEffectEvent, useImperativeHandle } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { DEMO_PHOTO } from './demoPhoto';
import type { StillCameraProps } from './StillCamera';

let taken = 0;
const take = async (): Promise<string> => `${DEMO_PHOTO}#${++taken}`;

/** In a browser every photo shows the same demo picture, but has a URL of its own. */
export function StillCamera({ ref, onReady, style }: StillCameraProps) {
  useImperativeHandle(ref, () => ({ take }), []);
  const ready = useEffectEvent(onReady);
  useEffect(() => ready(), []);
  return (
    <View style={[styles.picture, style]}>
      <Text style={styles.hint}>No camera here: the picture shows a plate of sweets</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  picture: { alignItems: 'center', paddingTop: 110, backgroundColor: '#1E293B' },
  hint: { color: '#CBD5E1', fontSize: 12 },
});
