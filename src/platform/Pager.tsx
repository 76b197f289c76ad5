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
  /** The person has moved the pager by hand and this page is now in front. */
  onSwipe: (index: number) => void;
};

/**
 * In dots: a finger that has gone so far to the side turns the page, unless it has gone so far up or down
 * before. Lists take theirs after 8. With more to the side, swipes that slant would be lost.
 */
const ACROSS = 16;
const ALONG = 12;

const GLIDE = { duration: 180 };

const closeKeyboard = (): void => Keyboard.dismiss();

/**
 * Pages side by side, one of them in front. All stay mounted and in the window, and a swipe leads to the
 * next. The phone decides what a finger means before its lists and the script hear of it: so a swipe takes
 * the press away from the button on which it began, however busy the script is.
 */
export function Pager({ children, index, swipeEnabled, onSwipe }: PagerProps) {
  const pages = Children.toArray(children);
  const last = pages.length - 1;
  const { width: screen } = useWindowDimensions();
  const [width, setWidth] = useState(screen);
  /** The page in front, with parts of pages while a finger moves them. */
  const place = useSharedValue(index);
  /** Where the pages stand or glide to. */
  const goal = useSharedValue(index);

  /** How many swipes there were, and how many of them the app has heard of. */
  const swipes = useSharedValue(0);
  const [heard, setHeard] = useState(0);

  useEffect(() => {
    // Also after a swipe that the app does not follow. One that it has yet to hear of stands until then.
    scheduleOnUI(() => {
      'worklet';
      if (goal.get() === index || swipes.get() !== heard) return;
      goal.set(index);
      place.set(index);
    });
  }, [goal, place, swipes, index, heard]);

  // With another function each time, the phone would learn the gesture anew after each swipe.
  const follow = useRef(onSwipe);
  useEffect(() => {
    follow.current = onSwipe;
  }, [onSwipe]);
  const turned = (to: number, count: number): void => {
    follow.current(to);
    setHeard(count);
  };

  const pan = usePanGesture({
    enabled: swipeEnabled,
    maxPointers: 1,
    activeOffsetX: [-ACROSS, ACROSS],
    failOffsetY: [-ALONG, ALONG],
    onActivate: () => {
      'worklet';
      scheduleOnRN(closeKeyboard);
    },
    onUpdate: ({ translationX }) => {
      'worklet';
      place.set(Math.min(last, Math.max(0, goal.get() - translationX / width)));
    },
    onDeactivate: ({ translationX, velocityX, canceled }) => {
      'worklet';
      // A quick finger sends a page on that a slow one would have to pull further.
      const sent = translationX + velocityX / 10;
      const step = canceled || Math.abs(sent) < width / 4 ? 0 : -Math.sign(sent);
      const next = Math.min(last, Math.max(0, goal.get() + step));
      const isTurned = next !== goal.get();
      goal.set(next);
      place.set(withTiming(next, GLIDE));
      if (!isTurned) return;
      swipes.set(swipes.get() + 1);
      scheduleOnRN(turned, next, swipes.get());
    },
  });

  const moving = useAnimatedStyle(() => ({ transform: [{ translateX: -place.get() * width }] }));

  return (
    <GestureHandlerRootView style={styles.pager}>
      <GestureDetector gesture={pan}>
        <View
          // The gesture belongs to a view that stands still.
          collapsable={false}
          style={styles.pager}
          onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
        >
          {/* As wide as all pages: a view gets no touches outside its own bounds. */}
          <Animated.View style={[styles.row, { width: width * pages.length }, moving]}>
            <InPager value>
              {pages.map((page, at) => (
                <View key={(page as { key?: string }).key} aria-hidden={at !== index} style={{ width }}>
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
