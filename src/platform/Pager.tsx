import { Children, type ReactNode, useEffect, useRef, useState } from 'react';
import { Keyboard, StyleSheet, useWindowDimensions, View } from 'react-native';
import { GestureDetector, GestureHandlerRootView, usePanGesture } from 'react-native-gesture-handler';
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN, scheduleOnUI } from 'react-native-worklets';
import { InPager } from './inPager';

export type PagerProps = {
  /** One keyed child for each page. */
  children: ReactNode;
  index: number;
  swipeEnabled: boolean;
  /** Called when the user has swiped to another page. */
  onSwipe: (index: number) => void;
};

/**
 * Points that a finger has to move sideways to start a swipe. If it first moves `SWIPE_FAILS_AT` points up or down,
 * this touch can no longer turn the page. Lists start to scroll after 8 points. With a higher limit sideways, slanted
 * swipes would be lost.
 */
const SWIPE_STARTS_AT = 16;
const SWIPE_FAILS_AT = 12;

const GLIDE = { duration: 180 };

const closeKeyboard = (): void => Keyboard.dismiss();

/**
 * Pages side by side, changed by swiping. All of them stay mounted. The gesture is recognised natively, before
 * lists and JavaScript get the touch. So a swipe cancels the press of the button on which it began, even while
 * JavaScript is busy.
 */
export function Pager({ children, index, swipeEnabled, onSwipe }: PagerProps) {
  const pages = Children.toArray(children);
  const last = pages.length - 1;
  const { width: screen } = useWindowDimensions();
  const [width, setWidth] = useState(screen);
  /** Index of the page in front, with fractions while a finger moves the pages. */
  const position = useSharedValue(index);
  /** Index of the page that is shown, or that an animation leads to. */
  const target = useSharedValue(index);

  /** How many swipes there were so far. */
  const swipes = useSharedValue(0);
  /** How many of them React has processed. */
  const [processed, setProcessed] = useState(0);

  useEffect(() => {
    // This also undoes a swipe that the parent has ignored, but not a swipe that React has not processed yet.
    scheduleOnUI(() => {
      'worklet';
      if (target.get() === index || swipes.get() !== processed) return;
      target.set(index);
      position.set(index);
    });
  }, [target, position, swipes, index, processed]);

  // In a ref, because a new callback would register the native gesture again after each swipe.
  const latestOnSwipe = useRef(onSwipe);
  useEffect(() => {
    latestOnSwipe.current = onSwipe;
  }, [onSwipe]);
  const reportSwipe = (to: number, count: number): void => {
    latestOnSwipe.current(to);
    setProcessed(count);
  };

  const pan = usePanGesture({
    enabled: swipeEnabled,
    maxPointers: 1,
    activeOffsetX: [-SWIPE_STARTS_AT, SWIPE_STARTS_AT],
    failOffsetY: [-SWIPE_FAILS_AT, SWIPE_FAILS_AT],
    onActivate: () => {
      'worklet';
      scheduleOnRN(closeKeyboard);
    },
    onUpdate: ({ translationX }) => {
      'worklet';
      position.set(Math.min(last, Math.max(0, target.get() - translationX / width)));
    },
    onDeactivate: ({ translationX, velocityX, canceled }) => {
      'worklet';
      // A quick swipe may be shorter than a slow one.
      const projected = translationX + velocityX / 10;
      const step = canceled || Math.abs(projected) < width / 4 ? 0 : -Math.sign(projected);
      const next = Math.min(last, Math.max(0, target.get() + step));
      const isTurned = next !== target.get();
      target.set(next);
      position.set(withTiming(next, GLIDE));
      if (!isTurned) return;
      swipes.set(swipes.get() + 1);
      scheduleOnRN(reportSwipe, next, swipes.get());
    },
  });

  const rowStyle = useAnimatedStyle(() => ({ transform: [{ translateX: -position.get() * width }] }));

  return (
    <GestureHandlerRootView style={styles.pager}>
      <GestureDetector gesture={pan}>
        <View
          // The gesture needs a view that does not move itself.
          collapsable={false}
          style={styles.pager}
          onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
        >
          {/* As wide as all pages, because a view gets no touches outside its own bounds. */}
          <Animated.View style={[styles.row, { width: width * pages.length }, rowStyle]}>
            <InPager value>
              {pages.map((page, at) => (
                <View
                  key={(page as { key?: string }).key}
                  // Otherwise Android would have this view only while it is hidden, and would take the page out of the
                  // window whenever that changes, which closes the page's open sheets.
                  collapsable={false}
                  aria-hidden={at !== index}
                  style={{ width }}
                >
                  {page}
                </View>
              ))}
            </InPager>
          </Animated.View>
        </View>
      </GestureDetector>
    </GestureHandlerRootView>
  );
}

const styles = StyleSheet.create({
  pager: { flex: 1, overflow: 'hidden' },
  row: { flex: 1, flexDirection: 'row' },
});
