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
  // Its first layout and moves that the app asked for are reported just like swipes.
  const byHand = useRef(false);

  useEffect(() => {
    if (laidOut && inFront.current !== index) pager.current?.setPageWithoutAnimation(index);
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
        if (nativeEvent.pageScrollState !== 'settling') {
          byHand.current = nativeEvent.pageScrollState === 'dragging';
        }
      }}
      onPageSelected={({ nativeEvent }) => {
        inFront.current = nativeEvent.position;
        if (byHand.current) onSwipe(nativeEvent.position);
      }}
    >
      {Children.map(children, (page) => (
        <View style={styles.fill}>{page}</View>
      ))}
    </PagerView>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
