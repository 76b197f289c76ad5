import { Children, useImperativeHandle, useRef } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, type ViewStyle } from 'react-native';
import { Measured, type MeasuredProps } from './Measured';
import type { InvertedScrollProps } from './InvertedScroll';

/** Up to this many pixels from the end, the list counts as scrolled to the bottom. */
const AT_BOTTOM = 20;

/**
 * CSS lays the list out from the bottom, which makes scroll offsets negative. The browser's scroll anchoring keeps
 * visible content in place. While the list is at its bottom, anchoring is off, because it would push new messages out
 * of sight.
 */
export function InvertedScroll({ ref, color, onMove, children }: InvertedScrollProps) {
  const scroller = useRef<ScrollViewInstance>(null);
  useImperativeHandle(ref, () => ({
    toBottom: (animated) => scroller.current?.scrollTo({ y: 0, animated }),
  }));
  return (
    <ScrollView
      ref={scroller}
      style={[styles.rising, NO_SCROLL_ANCHOR, { backgroundColor: color }]}
      contentContainerStyle={BLOCK_LAYOUT}
      scrollEventThrottle={16}
      onScroll={({ nativeEvent }) => {
        const offset = Math.abs(nativeEvent.contentOffset.y);
        const box = scroller.current?.getScrollableNode() as unknown as HTMLElement | undefined;
        if (box?.style) box.style.overflowAnchor = offset > AT_BOTTOM ? 'auto' : 'none';
        onMove(offset);
      }}
      keyboardShouldPersistTaps="handled"
    >
      {Children.toArray(children).toReversed()}
    </ScrollView>
  );
}

export const InvertedScrollItem = ({ style, ...part }: MeasuredProps) => (
  <Measured {...part} style={[style, CONTAINED]} />
);

const NO_SCROLL_ANCHOR = { overflowAnchor: 'none' } as ViewStyle;
/**
 * Lays out the children as blocks. In a reversed flex column, the browser would lay out all of them again whenever
 * one is added or removed.
 */
const BLOCK_LAYOUT = { display: 'block' } as unknown as ViewStyle;
/** When an item is added, the browser lays out and paints only that item. What overflows an item is clipped. */
const CONTAINED = { contain: 'content' } as ViewStyle;

const styles = StyleSheet.create({ rising: { flexDirection: 'column-reverse' } });
