import type { ScrollViewInstance, ViewInstance } from 'react-native';
import { SCREEN_X } from '../tokens';

/** Scrolls a page until the whole of a part stands in sight, with the page's own edge below it. */
export function reveal(part: ViewInstance, page: ScrollViewInstance | null): void {
  const content = page?.getInnerViewRef();
  if (!content) return;
  part.measureLayout(content, (_left, top, _width, height) =>
    page?.measure((_x, _y, _width, room) =>
      page.scrollTo({ y: Math.max(0, top + height + SCREEN_X - room), animated: true }),
    ),
  );
}
