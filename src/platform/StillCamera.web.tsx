import { useEffect, useEffectEvent, useImperativeHandle } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { StillCameraProps } from './StillCamera';

let taken = 0;

/** A plate of sweets; no two of them are the same file. */
const picture = (): string =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 400"><rect width="300" height="400" fill="#8a5a3b"/>` +
      `<circle cx="150" cy="200" r="120" fill="#f8fafc"/><g fill="#f0902b"><circle cx="150" cy="140" r="34"/>` +
      `<circle cx="100" cy="210" r="34"/><circle cx="200" cy="210" r="34"/><circle cx="150" cy="258" r="34"/></g>` +
      `<text x="150" y="385" text-anchor="middle" fill="#fff" font-size="22">${++taken}</text></svg>`,
  )}`;

/** Without a camera there is always the same to photograph. */
export function StillCamera({ ref, onReady, style }: StillCameraProps) {
  useImperativeHandle(ref, () => ({ take: async () => picture() }), []);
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
