import {
  memo,
  type ReactElement,
  type ReactNode,
  startTransition,
  useDeferredValue,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import {
  RefreshControl,
  ScrollView,
  type ScrollViewInstance,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import { LIST_WIDTH } from '../look/formStyles';
import { colors } from '../look/tokens';
import { noteScreenChange } from './doubleTaps';

type Key = string | number;

type Props<Item> = {
  items: readonly Item[];
  keyOf: (item: Item) => Key;
  /** Known beforehand, so that the list finds each row without measuring. */
  heightOf: (item: Item) => number;
  /** Draws an item into its cell. A part that was drawn goes on with other items: it keeps nothing of its own. */
  draw: (item: Item) => ReactElement;
  columns?: number;
  /** An item has parts of its own side by side; others are no wider than can be read in one look. */
  asWideAsScreen?: boolean;
  /** Another search or filter starts at the top again; fresh data does not. */
  startAgainFor?: string;
  /** Scrolls along above the first row. */
  header?: ReactNode;
  /** Stands in place of the rows when there are none. */
  empty?: ReactNode;
  /** Stays above the rows as they scroll, such as the heading of the section that the top one belongs to. */
  pinned?: (top: Item) => ReactElement;
  /** Free room below the last row, for what floats over the list. */
  roomBelow?: number;
  refreshing?: boolean;
  onRefresh?: () => void;
};

const LIST_GAP = 8;
/** How wide a list as wide as the screen draws each item. */
export const cellWidth = (screenWidth: number, columns: number): number =>
  (screenWidth - LIST_GAP * (columns + 1)) / columns;

/** Rows that stand ready above and below the screen. */
const AHEAD = 3;
/** A list that starts is drawn so many items at a time: a screenful at once would hold a slow phone up. */
const AT_A_TIME = 4;
const NONE: never[] = [];

/** Where each row begins and, as the last one, where they all end. */
function topsOf<Item>(items: readonly Item[], columns: number, heightOf: (item: Item) => number): number[] {
  const tops = [LIST_GAP];
  let height = 0;
  items.forEach((item, place) => {
    height = Math.max(height, heightOf(item));
    if ((place + 1) % columns && place + 1 < items.length) return;
    tops.push(tops.at(-1)! + height + LIST_GAP);
    height = 0;
  });
  return tops;
}

const rowAt = (tops: number[], y: number): number =>
  Math.max(
    0,
    tops.slice(0, -1).findLastIndex((top) => top <= y),
  );

type Seats<Item> = readonly (Item | undefined)[];

/**
 * Who stays keeps the seat, and who comes takes one that has become free: the parts on the screen are
 * neither built anew nor thrown away while the list scrolls and changes. Others leave unless they may wait.
 */
function seated<Item>(
  seats: Seats<Item>,
  wanted: readonly Item[],
  keyOf: (item: Item) => Key,
  mayWait: boolean,
): Seats<Item> {
  const coming = new Map(wanted.map((item) => [keyOf(item), item]));
  const next = seats.map((item) => {
    if (item === undefined) return undefined;
    const same = coming.get(keyOf(item));
    coming.delete(keyOf(item));
    return same;
  });
  const free = [...next.keys()].filter((seat) => next[seat] === undefined);
  for (const item of coming.values()) next[free.pop() ?? next.length] = item;
  if (mayWait) for (const seat of free) next[seat] = seats[seat];
  const isSame = next.length === seats.length && next.every((item, seat) => item === seats[seat]);
  return isSame ? seats : next;
}

/** A list of any length, of which only the rows around the screen are drawn. */
export function LongList<Item>({
  items,
  keyOf,
  heightOf,
  draw,
  columns = 1,
  asWideAsScreen = columns > 1,
  startAgainFor = '',
  header,
  empty,
  pinned,
  roomBelow = 0,
  refreshing = false,
  onRefresh,
}: Props<Item>) {
  const screen = useWindowDimensions();
  const [height, setHeight] = useState(screen.height);
  const [headerHeight, setHeaderHeight] = useState(0);
  const fewRows = Math.ceil(AT_A_TIME / columns);
  const [at, setAt] = useState({ topRow: 0, drawnRows: fewRows, in: startAgainFor });
  if (at.in !== startAgainFor) setAt({ topRow: 0, drawnRows: fewRows, in: startAgainFor });

  const tops = topsOf(items, columns, heightOf);
  const rows = tops.length - 1;
  const topRow = Math.max(0, Math.min(at.topRow, rows - 1));
  const endRow = rowAt(tops, (tops[topRow + 1] ?? 0) + height) + 1;
  // The rows on the screen come first; those above and below follow when there is time.
  const isSettled = useDeferredValue<readonly Item[]>(items, NONE) === items;
  const ahead = isSettled ? AHEAD : 0;
  const first = Math.max(0, topRow - ahead) * columns;
  const isWhole = at.drawnRows >= Math.min(endRow + ahead, rows);
  const drawn = items.slice(first, Math.min(endRow + ahead, at.drawnRows) * columns);
  useEffect(() => {
    if (isWhole) return;
    // Whoever has scrolled on meanwhile is not taken back.
    startTransition(() => setAt((now) => (now === at ? { ...at, drawnRows: at.drawnRows + fewRows } : now)));
  }, [isWhole, at, fewRows]);

  const [seats, setSeats] = useState<Seats<Item>>(NONE);
  const taken = seated(seats, drawn, keyOf, !isSettled || !isWhole);
  if (taken !== seats) setSeats(taken);

  const scroller = useRef<ScrollViewInstance>(null);
  const scrolled = useRef(0);
  const shown = useRef({ items, tops, headerHeight, startAgainFor });
  useLayoutEffect(() => {
    const before = shown.current;
    shown.current = { items, tops, headerHeight, startAgainFor };
    // Before the new rows are painted, so that nobody sees them from the middle.
    if (before.startAgainFor !== startAgainFor) {
      if (scrolled.current) scroller.current?.scrollTo({ y: 0, animated: false });
      return;
    }
    const places = new Map(items.map((item, place) => [keyOf(item), place]));
    const y = scrolled.current - before.headerHeight;
    const from = rowAt(before.tops, y);
    const shifts = before.items
      .slice(from * columns, (rowAt(before.tops, y + height) + 1) * columns)
      .map((item, nth) => {
        const place = places.get(keyOf(item));
        if (place === undefined) return null;
        const was = before.tops[from + Math.floor(nth / columns)]! + before.headerHeight;
        return tops[Math.floor(place / columns)]! + headerHeight - was;
      });
    // What somebody reads or is about to press stays under the finger when something comes in above it.
    const shift = (y > 0 && shifts.find((one) => one !== null)) || 0;
    if (shift) scroller.current?.scrollTo({ y: scrolled.current + shift, animated: false });
    if (shifts.some((one) => one !== shift)) noteScreenChange();
  }, [items, tops, headerHeight, startAgainFor, columns, keyOf, height]);

  const widest = cellWidth(screen.width, columns);
  const width = asWideAsScreen ? widest : Math.min(widest, LIST_WIDTH);
  const edge = asWideAsScreen ? LIST_GAP : (screen.width - width) / 2;
  const places = new Map(drawn.map((item, place) => [keyOf(item), first + place]));
  const cells = taken
    .flatMap((item, seat) => (item === undefined ? [] : { item, seat, place: places.get(keyOf(item)) }))
    // Screen readers and the Tab key go by this order.
    .sort((one, other) => (one.place ?? Infinity) - (other.place ?? Infinity));
  const top = items[topRow * columns];
  const list = (
    <ScrollView
      ref={scroller}
      // Opaque, so that a browser moves the list as a whole instead of painting it anew.
      style={styles.list}
      contentContainerStyle={styles.content}
      scrollEventThrottle={16}
      onScroll={({ nativeEvent }) => {
        scrolled.current = nativeEvent.contentOffset.y;
        const row = rowAt(tops, scrolled.current - headerHeight);
        // Row by row between the frames: a slow phone scrolls on meanwhile.
        if (row !== topRow)
          startTransition(() => setAt({ topRow: row, drawnRows: Infinity, in: startAgainFor }));
      }}
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
      refreshControl={onRefresh && <RefreshControl refreshing={refreshing} onRefresh={onRefresh} />}
    >
      <View onLayout={({ nativeEvent }) => setHeaderHeight(nativeEvent.layout.height)}>{header}</View>
      {!items.length && empty}
      <View style={{ height: items.length ? tops[rows]! + roomBelow : 0 }}>
        {cells.map(({ item, seat, place }) => {
          const row = place === undefined ? -1 : Math.floor(place / columns);
          return (
            <Cell
              key={seat}
              item={item}
              draw={draw as (item: unknown) => ReactElement}
              top={tops[row] ?? -1}
              height={row < 0 ? 0 : tops[row + 1]! - tops[row]! - LIST_GAP}
              left={edge + ((place ?? 0) % columns) * (width + LIST_GAP)}
              width={width}
            />
          );
        })}
      </View>
    </ScrollView>
  );
  if (!pinned) return list;
  return (
    <View style={styles.list}>
      {list}
      {top && (
        // The row itself is what a screen reader finds.
        <View aria-hidden style={[styles.pinned, { left: edge - LIST_GAP, right: edge - LIST_GAP }]}>
          {pinned(top)}
        </View>
      )}
    </View>
  );
}

type CellProps = {
  item: unknown;
  draw: (item: unknown) => ReactElement;
  /** Below 0 for one that waits for an item. */
  top: number;
  height: number;
  left: number;
  width: number;
};

const Cell = memo(function Cell({ item, draw, ...place }: CellProps) {
  return <View style={[styles.cell, place, place.top < 0 && styles.waiting]}>{draw(item)}</View>;
});

/** A browser holds what is read in its place by itself, but only below the header: both at once is too much. */
const HELD_BY_LIST = { overflowAnchor: 'none' } as ViewStyle;

const styles = StyleSheet.create({
  list: { flex: 1, backgroundColor: colors.bg, ...HELD_BY_LIST },
  content: { flexGrow: 1 },
  // Lets a browser skip the cells outside the screen when it paints.
  cell: { position: 'absolute', overflow: 'hidden' },
  waiting: { display: 'none' },
  pinned: { position: 'absolute', top: 0 },
});
