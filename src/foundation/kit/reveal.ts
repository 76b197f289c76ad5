import { useRef } from 'react';
import type { ScrollViewInstance, ViewInstance } from 'react-native';
import { SCREEN_X } from '../look/tokens';

/** Scrolls a page on until the whole of a part stands in sight, with the page's own edge below it. */
export function reveal(part: ViewInstance, page: ScrollViewInstance | null): void {
  const content = page?.getInnerViewRef();
  if (!content) return;
  part.measureLayout(content, (_left, top, _width, height) =>
    part.measureInWindow((_x, y) =>
      page?.measureInWindow((_pageX, pageY, _pageWidth, room) => {
        const end = top + height + SCREEN_X - room;
        const seenFrom = top - (y - pageY);
        if (end > seenFrom) page.scrollTo({ y: end, animated: true });
      }),
    ),
  );
}

/** Scrolls a row sideways until a part that is cut off at one of its ends stands in the middle. */
export function revealAcross(
  part: ViewInstance | null,
  row: ScrollViewInstance | null,
  animated: boolean,
): void {
  const content = row?.getInnerViewRef();
  if (!content || !part) return;
  part.measureLayout(content, (left, _top, width) =>
    part.measureInWindow((x) =>
      row?.measureInWindow((rowX, _y, room) => {
        const isCut = x < rowX || x + width > rowX + room;
        if (isCut) row.scrollTo({ x: Math.max(0, left + (width - room) / 2), animated });
      }),
    ),
  );
}

/** Tells once when a part has got its place on the page. */
export function useFirstPlace(onPlaced: (part: ViewInstance) => void) {
  const part = useRef<ViewInstance>(null);
  const isPlaced = useRef(false);
  const onLayout = (): void => {
    if (!isPlaced.current && part.current) onPlaced(part.current);
    isPlaced.current = true;
  };
  return { ref: part, onLayout };
}
