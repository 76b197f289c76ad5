import { Children, useEffectEvent, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import {
  ScrollView,
  type ScrollViewInstance,
  StyleSheet,
  View,
  type ViewInstance,
  type ViewStyle,
} from 'react-native';
import type { RisingScrollProps, UprightProps } from './RisingScroll';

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

const heard = new WeakMap<object, (height: number) => void>();
const heights =
  typeof ResizeObserver === 'undefined'
    ? undefined
    : new ResizeObserver((changes) => {
        for (const { target, borderBoxSize } of changes) heard.get(target)?.(borderBoxSize[0]!.blockSize);
      });

/** Hears its height from the browser: `onLayout` asks for places too, for which the whole page is laid out. */
export function Upright({ style, onHeight, children }: UprightProps) {
  const view = useRef<ViewInstance>(null);
  const hear = useEffectEvent((height: number) => onHeight?.(height));
  const isHeard = !!onHeight;
  useLayoutEffect(() => {
    const box = view.current as unknown as Element;
    if (!isHeard || !heights) return undefined;
    heard.set(box, hear);
    heights.observe(box);
    return () => heights.unobserve(box);
  }, [isHeard]);
  return (
    <View ref={view} style={[style, ON_ITS_OWN]}>
      {children}
    </View>
  );
}

const HELD_BY_NOBODY = { overflowAnchor: 'none' } as ViewStyle;
/** Laid out once each: in a column that grows upwards every part is, for each one that comes or goes. */
const IN_LINE = { display: 'block' } as unknown as ViewStyle;
/** One more on top has the browser lay out and paint that one only. Cuts off what reaches out of it. */
const ON_ITS_OWN = { contain: 'content' } as ViewStyle;

const styles = StyleSheet.create({ rising: { flexDirection: 'column-reverse' } });
