import { Children, useImperativeHandle, useRef } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, type ViewStyle } from 'react-native';
import { Measured, type MeasuredProps } from './Measured';
import type { InvertedScrollProps } from './InvertedScroll';

/** Up to this many pixels from the end, the list counts as scrolled to the bottom. */
const AT_BOTTOM = 20;

/**
 * A browser can lay out from the bottom itself; scroll offsets are then negative. Its scroll anchoring keeps
 * visible content in place. At the bottom it is switched off, because it would push new messages out of sight.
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
 * As blocks, because in a reversed flex column the browser lays out all children whenever one is added or
 * removed.
 */
const BLOCK_LAYOUT = { display: 'block' } as unknown as ViewStyle;
/** Adding an element then lays out and paints only that one. Also clips what overflows it. */
const CONTAINED = { contain: 'content' } as ViewStyle;

const styles = StyleSheet.create({ rising: { flexDirection: 'column-reverse' } });
