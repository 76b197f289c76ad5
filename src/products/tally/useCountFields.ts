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

/** Where a line that is scrolled to comes to stand, as a part of the list's height. */
const PLACE = 0.35;
const SCROLL_MS = 260;

/** The count fields of a long list, of which only those near the screen exist. */
export type CountFields = Map<number, TextInputInstance>;

/** Moves from one count field to the next, also to one that has to be scrolled to. */
export function useCountFields(rows: readonly TallyRow[]) {
  const [fields] = useState<CountFields>(() => new Map());
  const line = tallyLineHeight(useWindowDimensions().fontScale);
  const list = useRef<FlatListInstance>(null);
  const seen = useRef({ top: 0, height: 0 });

  const focus = (gradeId: number): void => fields.get(gradeId)?.focus();

  return {
    fields,
    focus,
    focusAfter(gradeId: number): void {
      const place = rows.findIndex((row) => row.gradeId === gradeId) + 1;
      const next = rows[place];
      if (!next || !place) return;
      const top = place * line - seen.current.top;
      if (top >= 0 && top + line <= seen.current.height) return focus(next.gradeId);
      list.current?.scrollToIndex({ index: place, viewPosition: PLACE });
      setTimeout(() => focus(next.gradeId), SCROLL_MS);
    },
    /** For the list. */
    watched: {
      ref: list,
      onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>): void => {
        seen.current.top = nativeEvent.contentOffset.y;
      },
      onLayout: ({ nativeEvent }: LayoutChangeEvent): void => {
        seen.current.height = nativeEvent.layout.height;
      },
      getItemLayout: (_: unknown, index: number) => ({ length: line, offset: line * index, index }),
    },
  };
}
