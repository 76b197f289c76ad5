import { useRef } from 'react';
import type { ScrollViewInstance, ViewInstance } from 'react-native';
import { SCREEN_X } from '../look/tokens';

/**
 * Scrolls a page until the whole view is visible, with the page's margin below it. A view that does not fit is shown from
 * its top.
 */
export function scrollIntoView(view: ViewInstance, scrollView: ScrollViewInstance | null): void {
  const content = scrollView?.getInnerViewRef();
  if (!content) return;
  view.measureLayout(content, (_left, top, _width, height) =>
    view.measureInWindow((_x, y) =>
      scrollView?.measureInWindow((_pageX, pageY, _pageWidth, visibleHeight) => {
        const currentOffset = top - (y - pageY);
        const least = top + height + SCREEN_X - visibleHeight;
        const offset = Math.min(top, Math.max(least, currentOffset));
        if (offset !== currentOffset) scrollView.scrollTo({ y: offset, animated: true });
      }),
    ),
  );
}

/** Scrolls a row sideways until the view is in the middle, if it is cut off at one end of the row. */
export function scrollIntoViewSideways(
  view: ViewInstance | null,
  row: ScrollViewInstance | null,
  animated: boolean,
): void {
  const content = row?.getInnerViewRef();
  if (!content || !view) return;
  view.measureLayout(content, (left, _top, width) =>
    view.measureInWindow((x) =>
      row?.measureInWindow((rowX, _y, visibleWidth) => {
        const isCut = x < rowX || x + width > rowX + visibleWidth;
        if (isCut) row.scrollTo({ x: Math.max(0, left + (width - visibleWidth) / 2), animated });
      }),
    ),
  );
}

/** Calls back once, after the first layout of the view that takes the returned props. */
export function useFirstLayout(onFirstLayout: (view: ViewInstance) => void) {
  const view = useRef<ViewInstance>(null);
  const hasLayout = useRef(false);
  const onLayout = (): void => {
    if (!hasLayout.current && view.current) onFirstLayout(view.current);
    hasLayout.current = true;
  };
  return { ref: view, onLayout };
}
