import { type ReactNode, type Ref, useImperativeHandle, useRef } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet } from 'react-native';
import { Measured, type MeasuredProps } from './Measured';

export type InvertedScrollHandle = { toBottom: (animated: boolean) => void };

export type InvertedScrollProps = {
  ref?: Ref<InvertedScrollHandle>;
  /**
   * Background. It must be opaque, so that a browser can scroll the painted content without painting it again.
   */
  color: string;
  /** Called with the distance to the bottom, in points. */
  onMove: (offset: number) => void;
  /** The items from the bottom up, each in an `InvertedScrollItem`. */
  children: ReactNode;
};

/** An inverted scroll view, as for a chat: it starts at the bottom and stays there while more is added on top. */
export function InvertedScroll({ ref, color, onMove, children }: InvertedScrollProps) {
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
      // Keeps what is visible in its place when something is added below it.
      maintainVisibleContentPosition={{ minIndexForVisible: 0, autoscrollToTopThreshold: 20 }}
    >
      {children}
    </ScrollView>
  );
}

export const InvertedScrollItem = ({ style, ...part }: MeasuredProps) => (
  <Measured {...part} style={[styles.flipped, style]} />
);

const styles = StyleSheet.create({
  // Flipped on both axes, because Android scrolls slowly in a view that is flipped only vertically.
  flipped: { transform: [{ scale: -1 }] },
});
