import { type ComponentProps, use, useRef, useState } from 'react';
import { ScrollView } from 'react-native';
import { GestureDetector, useNativeGesture } from 'react-native-gesture-handler';
import { InPager } from './inPager';

export type SideScrollProps = Omit<ComponentProps<typeof ScrollView>, 'horizontal'>;

/** Asked for a pull to the side before the pager. One that has nothing to scroll leaves it to the pager. */
function InFrontOfPager({ onLayout, onContentSizeChange, ...props }: SideScrollProps) {
  const own = useNativeGesture({
    disallowInterruption: true,
    shouldCancelWhenOutside: false,
    disableReanimated: true,
  });
  const sizes = useRef({ row: 0, content: 0 });
  const [scrolls, setScrolls] = useState(true);
  const compare = (): void => {
    const { row, content } = sizes.current;
    // Both are rounded to whole points of the screen.
    if (row && content) setScrolls(content > row + 1);
  };
  return (
    <GestureDetector gesture={own}>
      <ScrollView
        {...props}
        horizontal
        scrollEnabled={scrolls}
        onLayout={(event) => {
          sizes.current.row = event.nativeEvent.layout.width;
          compare();
          onLayout?.(event);
        }}
        onContentSizeChange={(width, height) => {
          sizes.current.content = width;
          compare();
          onContentSizeChange?.(width, height);
        }}
      />
    </GestureDetector>
  );
}

/** Scrolls sideways, and on a page of the pager moves alone. */
export const SideScroll = (props: SideScrollProps) =>
  use(InPager) ? <InFrontOfPager {...props} /> : <ScrollView {...props} horizontal />;
