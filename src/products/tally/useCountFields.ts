import { useRef, useState } from 'react';
import {
  type FlatListInstance,
  type LayoutChangeEvent,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  type TextInputInstance,
  useWindowDimensions,
} from 'react-native';
import { tallyLineHeight } from './TallyLine';
import type { TallyRow } from './tallyRows';

/** Where a row stands after scrolling to it, as a fraction of the list's height. */
const ROW_POSITION = 0.35;

/** The mounted count fields by grade id. The list mounts only rows near the screen. */
export type CountFields = Map<number, TextInputInstance>;

/** Moves the focus from one count field to the next, and scrolls to it if necessary. */
export function useCountFields(rows: readonly TallyRow[]) {
  const [fields] = useState<CountFields>(() => new Map());
  const rowHeight = tallyLineHeight(useWindowDimensions().fontScale);
  const list = useRef<FlatListInstance>(null);
  const viewport = useRef({ top: 0, height: 0 });

  const focus = (gradeId: number): void => fields.get(gradeId)?.focus();

  return {
    fields,
    focus,
    focusAfter(gradeId: number): void {
      const place = rows.findIndex((row) => row.gradeId === gradeId) + 1;
      const next = rows[place];
      if (!next || !place) return;
      const top = place * rowHeight - viewport.current.top;
      const isInSight = top >= 0 && top + rowHeight <= viewport.current.height;
      // People type on at once, so this does not wait until the list has scrolled.
      focus(next.gradeId);
      if (!isInSight) list.current?.scrollToIndex({ index: place, viewPosition: ROW_POSITION });
    },
    listProps: {
      ref: list,
      // Otherwise Android takes rows out of the window while they are out of sight, and the next field gets no focus.
      removeClippedSubviews: false,
      onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>): void => {
        viewport.current.top = nativeEvent.contentOffset.y;
      },
      onLayout: ({ nativeEvent }: LayoutChangeEvent): void => {
        viewport.current.height = nativeEvent.layout.height;
      },
      getItemLayout: (_: unknown, index: number) => ({ length: rowHeight, offset: rowHeight * index, index }),
    },
  };
}
