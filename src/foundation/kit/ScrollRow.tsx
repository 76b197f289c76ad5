import { createContext, use, useEffect, useRef, useState } from 'react';
import type { ScrollViewInstance, ViewInstance } from 'react-native';
import { SideScroll, type SideScrollProps } from '../../platform/SideScroll';
import { scrollIntoViewSideways } from './scrollIntoView';

const ScrollToContext = createContext<((selectedView: ViewInstance | null) => void) | null>(null);

/** Scrolls the selected item of a ScrollRow into view. The item's view takes the returned ref. */
export function useScrollSelectedIntoView(isSelected: boolean) {
  const view = useRef<ViewInstance>(null);
  const scrollTo = use(ScrollToContext);
  useEffect(() => {
    if (isSelected) scrollTo?.(view.current);
  }, [isSelected, scrollTo]);
  return view;
}

/** A row of chips or tabs that scrolls sideways if it is wider than the screen. */
export function ScrollRow({ style, ref, children, ...row }: SideScrollProps) {
  const ownRef = useRef<ScrollViewInstance>(null);
  const selectedView = useRef<ViewInstance>(null);
  const isTouched = useRef(false);
  const [scrollTo] = useState(() => (view: ViewInstance | null) => {
    selectedView.current = view;
    scrollIntoViewSideways(view, ownRef.current, isTouched.current);
  });
  return (
    <SideScroll
      ref={ref ?? ownRef}
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      // Otherwise a long list below would shrink the row to nothing.
      style={[{ flexGrow: 0, flexShrink: 0 }, style]}
      onTouchStart={() => {
        isTouched.current = true;
      }}
      // The items grow when their counts arrive. The selected one is scrolled into view again, unless the
      // user has touched the row and may be looking for something else.
      onContentSizeChange={() => {
        if (!isTouched.current) scrollTo(selectedView.current);
      }}
      {...row}
    >
      <ScrollToContext value={scrollTo}>{children}</ScrollToContext>
    </SideScroll>
  );
}
