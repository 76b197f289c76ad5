import { type ReactNode, type Ref, useImperativeHandle, useRef } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet } from 'react-native';
import { Measured, type MeasuredProps } from './Measured';

export type RisingScrollHandle = { toBottom: (animated: boolean) => void };

export type RisingScrollProps = {
  ref?: Ref<RisingScrollHandle>;
  /** Opaque, so that a browser moves what is drawn instead of painting it anew. */
  color: string;
  /** Hears how far the bottom is out of sight. */
  onMove: (offset: number) => void;
  /** `Upright` ones, the lowest first. */
  children: ReactNode;
};

/** Begins at its bottom and stays there while more is put on top. */
export function RisingScroll({ ref, color, onMove, children }: RisingScrollProps) {
  const scroller = useRef<ScrollViewInstance>(null);
  useImperativeHandle(ref, () => ({
    toBottom: (animated) => scroller.current?.scrollTo({ y: 0, animated }),
  }));
  return (
    <ScrollView
      ref={scroller}
      style={[styles.flipped, { backgroundColor: color }]}
      scrollEventThrottle={16}
      onScroll={({ nativeEvent }) => onMove(nativeEvent.contentOffset.y)}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
      // What somebody reads further up stays in its place when something new comes in below it.
      maintainVisibleContentPosition={{ minIndexForVisible: 0, autoscrollToTopThreshold: 20 }}
    >
      {children}
    </ScrollView>
  );
}

export const Upright = ({ style, ...part }: MeasuredProps) => (
  <Measured {...part} style={[styles.flipped, style]} />
);

const styles = StyleSheet.create({
  // Both ways at once: Android scrolls slowly through what is only turned upside down.
  flipped: { transform: [{ scale: -1 }] },
});
