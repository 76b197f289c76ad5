import {
  Children,
  type PointerEvent,
  type ReactNode,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from 'react';
import { StyleSheet, View, type ViewStyle } from 'react-native';

export type PagerProps = {
  children: ReactNode;
  index: number;
  swipeEnabled: boolean;
  onSwipe: (index: number) => void;
};

/** From here on a finger means a swipe and no tap, in pixels. */
const SLOP = 12;
const SETTLE_MS = 180;

/**
 * The page in front is moved by the finger with its neighbours beside it. All others are skipped by
 * the browser but keep what they have drawn, so that each is there at once when its turn comes.
 */
export function Pager({ children, index, swipeEnabled, onSwipe }: PagerProps) {
  const pages = Children.toArray(children);
  const start = useRef<{ x: number; width: number } | null>(null);
  /** How far the front page is moved, as a part of its width; null while the pager rests. */
  const [moved, setMoved] = useState<number | null>(null);
  /** Where the released page is on its way to: the neighbour at this side, or back to its place. */
  const [settling, setSettling] = useState<-1 | 0 | 1 | null>(null);

  const arrive = useEffectEvent((step: number) => {
    setSettling(null);
    setMoved(null);
    if (step) onSwipe(index + step);
  });

  useEffect(() => {
    if (settling === null) return undefined;
    const timer = setTimeout(() => arrive(settling), SETTLE_MS);
    return () => clearTimeout(timer);
  }, [settling]);

  const partOf = (event: PointerEvent): number => {
    if (!start.current) return 0;
    const part = (event.clientX - start.current.x) / start.current.width;
    return Math.min(index > 0 ? 1 : 0, Math.max(index < pages.length - 1 ? -1 : 0, part));
  };

  const release = (step: -1 | 0 | 1): void => {
    start.current = null;
    if (moved === null) return;
    setMoved(-step);
    setSettling(step);
  };

  // The browser cancels the pointer when it takes the finger for scrolling.
  const hands = {
    onPointerDown: (event: PointerEvent) => {
      if (!swipeEnabled || settling !== null || event.pointerType === 'mouse') return;
      start.current = { x: event.clientX, width: event.currentTarget.clientWidth };
    },
    onPointerMove: (event: PointerEvent) => {
      if (!start.current || (moved === null && Math.abs(event.clientX - start.current.x) < SLOP)) return;
      setMoved(partOf(event));
    },
    onPointerUp: (event: PointerEvent) => {
      const part = partOf(event);
      release(part > 0.25 ? -1 : part < -0.25 ? 1 : 0);
    },
    onPointerCancel: () => release(0),
  };

  return (
    <View style={styles.pager} {...(hands as object)}>
      {pages.map((page, at) => {
        const side = at - index;
        const shown = side === 0 || (moved !== null && Math.abs(side) === 1);
        const place: ViewStyle = moved === null ? {} : { transform: `translateX(${(side + moved) * 100}%)` };
        return (
          <View
            key={(page as { key?: string }).key}
            aria-hidden={side !== 0}
            style={[styles.page, shown ? place : styles.skipped, settling !== null && styles.settling]}
          >
            {page}
          </View>
        );
      })}
    </View>
  );
}

const browser = (style: object): ViewStyle => style;

const styles = StyleSheet.create({
  pager: browser({ flex: 1, overflow: 'hidden', touchAction: 'pan-y' }),
  page: { ...StyleSheet.absoluteFill },
  skipped: browser({ contentVisibility: 'hidden', pointerEvents: 'none' }),
  settling: browser({
    transitionProperty: 'transform',
    transitionDuration: `${SETTLE_MS}ms`,
    transitionTimingFunction: 'ease-out',
  }),
});
