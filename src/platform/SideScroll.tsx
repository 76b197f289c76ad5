import { type ComponentProps, use, useRef, useState } from 'react';
import { ScrollView } from 'react-native';
import { GestureDetector, useNativeGesture } from 'react-native-gesture-handler';
import { InPager } from './inPager';

export type SideScrollProps = Omit<ComponentProps<typeof ScrollView>, 'horizontal'>;

/** Takes horizontal drags before the pager does, unless all of the content fits and there is nothing to scroll. */
function InFrontOfPager({ onLayout, onContentSizeChange, ...props }: SideScrollProps) {
  const own = useNativeGesture({
    disallowInterruption: true,
    shouldCancelWhenOutside: false,
    disableReanimated: true,
  });
  const sizes = useRef({ row: 0, content: 0 });
  const [canScroll, setCanScroll] = useState(true);
  const compare = (): void => {
    const { row, content } = sizes.current;
    // Both widths are rounded, so they may differ by one although there is nothing to scroll.
    if (row && content) setCanScroll(content > row + 1);
  };
  return (
    <GestureDetector gesture={own}>
      <ScrollView
        {...props}
        horizontal
        scrollEnabled={canScroll}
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

/** A horizontal scroll view. Inside a pager, dragging it does not turn the page. */
export const SideScroll = (props: SideScrollProps) =>
  use(InPager) ? <InFrontOfPager {...props} /> : <ScrollView {...props} horizontal />;
