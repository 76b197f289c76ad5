import { useImperativeHandle, useRef } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet } from 'react-native';
import type { RisingScrollProps } from './RisingScroll';

/** A browser lays out from the bottom by itself, and counts the way up from there below 0. */
export function RisingScroll({ ref, color, onMove, children }: RisingScrollProps) {
  const scroller = useRef<ScrollViewInstance>(null);
  useImperativeHandle(ref, () => ({
    toBottom: (animated) => scroller.current?.scrollTo({ y: 0, animated }),
  }));
  return (
    <ScrollView
      ref={scroller}
      style={[styles.rising, { backgroundColor: color }]}
      contentContainerStyle={styles.rising}
      scrollEventThrottle={16}
      onScroll={({ nativeEvent }) => onMove(Math.abs(nativeEvent.contentOffset.y))}
      keyboardShouldPersistTaps="handled"
    >
      {children}
    </ScrollView>
  );
}

export { View as Upright } from 'react-native';

const styles = StyleSheet.create({ rising: { flexDirection: 'column-reverse' } });
