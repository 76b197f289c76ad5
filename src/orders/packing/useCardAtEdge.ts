import { useRef, useState } from 'react';
import type { LayoutChangeEvent, NativeScrollEvent, NativeSyntheticEvent } from 'react-native';
import { FOOT_HEIGHT } from './PackingFoot';

/** The space below each card. */
export const CARD_GAP = 14;

/** As much of a card has to be in sight before its buttons are of use: its number, and something to pack. */
const IN_SIGHT = FOOT_HEIGHT + 170;

/**
 * The card that reaches below the list's lower edge, 0 for none. Its buttons belong at the edge: a packer
 * has no hand free to scroll for them.
 */
export function useCardAtEdge(ids: number[]) {
  const [atEdge, setAtEdge] = useState(0);
  const heights = useRef(new Map<number, number>());
  const window = useRef({ top: 0, height: 0 });

  function look(): void {
    const edge = window.current.top + window.current.height;
    let top = 0;
    for (const id of ids) {
      const bottom = top + (heights.current.get(id) ?? Infinity);
      if (bottom - CARD_GAP > edge) return setAtEdge(edge - top > IN_SIGHT ? id : 0);
      top = bottom;
    }
    setAtEdge(0);
  }

  return {
    atEdge,
    onCardLayout: (id: number, { nativeEvent }: LayoutChangeEvent) => {
      heights.current.set(id, nativeEvent.layout.height);
      look();
    },
    list: {
      onLayout: ({ nativeEvent }: LayoutChangeEvent) => {
        window.current.height = nativeEvent.layout.height;
        look();
      },
      onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
        window.current.top = nativeEvent.contentOffset.y;
        look();
      },
      scrollEventThrottle: 16,
      onContentSizeChange: look,
    },
  };
}
