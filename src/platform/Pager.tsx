import { Children, type ReactNode, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import PagerView from 'react-native-pager-view';

export type PagerProps = {
  /** One keyed child for each page. */
  children: ReactNode;
  index: number;
  swipeEnabled: boolean;
  /** The person has moved the pager by hand and this page is now in front. */
  onSwipe: (index: number) => void;
};

/** Pages side by side, one of them in front. All stay mounted, and a swipe leads to the next. */
export function Pager({ children, index, swipeEnabled, onSwipe }: PagerProps) {
  const pager = useRef<PagerView>(null);
  const [first] = useState(index);
  const [laidOut, setLaidOut] = useState(false);
  const inFront = useRef(first);
  /**
   * Whether a finger has moved the pager since the app last set its page: the pager reports both in the
   * same way, and may say that it rests before it says on which page.
   */
  const byHand = useRef(false);

  useEffect(() => {
    if (!laidOut || inFront.current === index) return;
    byHand.current = false;
    pager.current?.setPageWithoutAnimation(index);
  }, [laidOut, index]);

  return (
    <PagerView
      ref={pager}
      style={styles.fill}
      initialPage={first}
      offscreenPageLimit={1}
      scrollEnabled={swipeEnabled}
      onLayout={() => setLaidOut(true)}
      onPageScrollStateChanged={({ nativeEvent }) => {
        if (nativeEvent.pageScrollState === 'dragging') byHand.current = true;
      }}
      onPageSelected={({ nativeEvent: { position } }) => {
        inFront.current = position;
        if (position === index) return;
        if (byHand.current) onSwipe(position);
        // The app has moved on since it asked for this page.
        else pager.current?.setPageWithoutAnimation(index);
      }}
    >
      {Children.map(children, (page) => (
        <View style={styles.fill}>{page}</View>
      ))}
    </PagerView>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
