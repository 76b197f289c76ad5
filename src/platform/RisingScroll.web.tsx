import { Children, useImperativeHandle, useRef } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, type ViewStyle } from 'react-native';
import { Measured, type MeasuredProps } from './Measured';
import type { RisingScrollProps } from './RisingScroll';

/** This close to the bottom nobody reads further up. */
const AT_BOTTOM = 20;

/**
 * A browser lays out from the bottom by itself, and counts the way up from there below 0. It also holds what is
 * read in its place, which at the bottom would push the newest out of sight.
 */
export function RisingScroll({ ref, color, onMove, children }: RisingScrollProps) {
  const scroller = useRef<ScrollViewInstance>(null);
  useImperativeHandle(ref, () => ({
    toBottom: (animated) => scroller.current?.scrollTo({ y: 0, animated }),
  }));
  return (
    <ScrollView
      ref={scroller}
      style={[styles.rising, HELD_BY_NOBODY, { backgroundColor: color }]}
      contentContainerStyle={IN_LINE}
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

export const Upright = ({ style, ...part }: MeasuredProps) => (
  <Measured {...part} style={[style, ON_ITS_OWN]} />
);

const HELD_BY_NOBODY = { overflowAnchor: 'none' } as ViewStyle;
/** Laid out once each: in a column that grows upwards every part is, for each one that comes or goes. */
const IN_LINE = { display: 'block' } as unknown as ViewStyle;
/** One more on top has the browser lay out and paint that one only. Cuts off what reaches out of it. */
const ON_ITS_OWN = { contain: 'content' } as ViewStyle;

const styles = StyleSheet.create({ rising: { flexDirection: 'column-reverse' } });
