import {
  memo,
  type ReactElement,
  type ReactNode,
  type Ref,
  startTransition,
  useDeferredValue,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useMemo,
  useRef,
  useState,
} from 'react';
import { type StyleProp, StyleSheet, useWindowDimensions, View, type ViewStyle } from 'react-native';
import { useKeyboard } from '../../platform/keyboard';
import { InvertedScroll, type InvertedScrollHandle, InvertedScrollItem } from '../../platform/InvertedScroll';
import { elevation, radius } from '../look/tokens';
import { IconButton } from './IconButton';

export type InvertedListHandle = { toLatest: () => void };

type Row = { id: number };

type Props<Item extends Row> = {
  ref?: Ref<InvertedListHandle>;
  /** Oldest first. */
  rows: readonly Item[];
  keyOf: (row: Item) => string;
  /** Whether the user wrote the row. If so, the list scrolls down to it when it is added. */
  isOwn: (row: Item) => boolean;
  /** Renders a row. `before` is the row above it. */
  renderRow: (row: Item, before: Item | undefined) => ReactElement;
  /** Anything besides the row that rendering depends on. When it changes, all rows are rendered again. */
  extraData?: unknown;
  /** Shown below the latest row. */
  foot?: ReactNode;
  /** An opaque background, with which a browser can scroll the list without painting it again. */
  color: string;
  partStyle?: StyleProp<ViewStyle>;
};

/** How far above and below the screen rows are rendered, in pixels. */
const PIXELS_AHEAD = 800;
/** The rendered range is updated each time the user has scrolled this far, in pixels. */
const SCROLL_STEP = 200;
/** Beyond this distance from the bottom the newest row counts as out of sight. */
const FAR_FROM_END = 160;
/** How many of the newest parts always stay mounted, for users who jump back down to them. */
const KEPT_PARTS = 3;

const NONE: never[] = [];

/**
 * A conversation, which opens at its end and is scrolled upwards. The height of a row is known only once it
 * is rendered, so the rows are rendered upwards part by part, as far as the user scrolls. Parts out of sight
 * are replaced by an empty space of the same height.
 */
export function InvertedList<Item extends Row>({
  ref,
  rows,
  keyOf,
  isOwn,
  renderRow,
  extraData,
  foot,
  color,
  partStyle,
}: Props<Item>) {
  const screen = useWindowDimensions();
  const scrollView = useRef<InvertedScrollHandle>(null);
  const [scrollStep, setScrollStep] = useState(0);
  const [isFar, setFar] = useState(false);
  const [heights, setHeights] = useState<ReadonlyMap<string, number>>(new Map());
  // The rest of the page is rendered first.
  const deferredRows = useDeferredValue<readonly Item[]>(rows, NONE);

  const scrollToLatest = (): void => scrollView.current?.toBottom(true);
  useImperativeHandle(ref, () => ({ toLatest: scrollToLatest }));
  const newest = deferredRows.at(-1);
  const newestKey = newest && keyOf(newest);
  /** Scrolls down to the new row, unless the user is reading further up. */
  const followNewest = useEffectEvent(() => {
    if (!isFar || (newest && isOwn(newest))) scrollToLatest();
  });
  useEffect(() => {
    if (newestKey) followNewest();
  }, [newestKey]);
  const scrollDown = useEffectEvent(scrollToLatest);
  const { visible: isTyping } = useKeyboard();
  useEffect(() => {
    if (!isTyping) return undefined;
    const timer = setTimeout(() => scrollDown(), 60);
    return () => clearTimeout(timer);
  }, [isTyping]);

  const saveHeight = (key: string, height: number): void =>
    startTransition(() =>
      setHeights((known) => (known.get(key) === height ? known : new Map(known).set(key, height))),
    );

  // Memoized by hand: with some thousand rows, calculating this at each step took half of the time spent
  // scrolling.
  const { parts, keys } = useMemo(() => {
    const newParts = splitIntoParts(deferredRows);
    return { parts: newParts, keys: newParts.map(([first]) => keyOf(first!)) };
  }, [deferredRows, keyOf]);
  /** From this part down all parts have been rendered before, so their heights are known. */
  const firstMeasured = keys.findIndex((key) => heights.has(key));
  const rendered = [];
  let heightBelow = 0;
  /** The total height of the skipped parts between two rendered ones. */
  let skippedHeight = 0;
  for (
    let index = parts.length - 1;
    index >= 0 && heightBelow < scrollStep + screen.height + PIXELS_AHEAD;
    index--
  ) {
    const key = keys[index]!;
    const height = heights.get(key);
    const isNear =
      height === undefined ||
      heightBelow + height > scrollStep - PIXELS_AHEAD ||
      index >= parts.length - KEPT_PARTS;
    if (isNear) {
      if (skippedHeight) rendered.push(<View key={`below ${key}`} style={{ height: skippedHeight }} />);
      skippedHeight = 0;
      rendered.push(
        <Part
          key={key}
          partKey={key}
          rows={parts[index]!}
          before={parts[index - 1]?.at(-1)}
          extraData={extraData}
          draw={renderRow as PartProps['draw']}
          style={partStyle}
          onMeasure={saveHeight}
        />,
      );
    } else skippedHeight += height;
    // Whether the list needs more parts is known only once this one is measured.
    if (height === undefined && (firstMeasured < 0 || index < firstMeasured)) break;
    heightBelow += height ?? 0;
  }

  return (
    <View style={styles.fill}>
      <InvertedScroll
        ref={scrollView}
        color={color}
        onMove={(offset) => {
          const nextStep = Math.round(offset / SCROLL_STEP) * SCROLL_STEP;
          if (nextStep !== scrollStep) startTransition(() => setScrollStep(nextStep));
          if (offset > FAR_FROM_END !== isFar) setFar(offset > FAR_FROM_END);
        }}
      >
        {!!foot && (
          <InvertedScrollItem key="foot" style={partStyle}>
            {foot}
          </InvertedScrollItem>
        )}
        {rendered}
      </InvertedScroll>
      {isFar && (
        <View style={styles.jump}>
          <IconButton
            icon="chevron-down"
            label="Jump to latest"
            size={42}
            iconSize={22}
            onPress={scrollToLatest}
          />
        </View>
      )}
    </View>
  );
}

const MAX_PART_LENGTH = 8;
const ROWS_PER_PART = 4;

/**
 * Splits the rows into parts, each small enough for a slow phone to render at once. Where a part begins
 * depends on the row's id alone, so that added rows do not change the other parts.
 */
function splitIntoParts<Item extends Row>(rows: readonly Item[]): Item[][] {
  const parts: Item[][] = [];
  for (const row of rows) {
    const part = parts.at(-1);
    if (!part || part.length === MAX_PART_LENGTH || row.id % ROWS_PER_PART === 0) parts.push([row]);
    else part.push(row);
  }
  return parts;
}

type PartProps = {
  partKey: string;
  rows: readonly Row[];
  /** The last row of the part above. */
  before: Row | undefined;
  extraData: unknown;
  draw: (row: Row, before: Row | undefined) => ReactElement;
  style: StyleProp<ViewStyle>;
  onMeasure: (partKey: string, height: number) => void;
};

const Part = memo(
  ({ partKey, rows, before, draw, style, onMeasure }: PartProps) => (
    <InvertedScrollItem style={style} onHeight={(height) => onMeasure(partKey, height)}>
      {rows.map((row, rowIndex) => draw(row, rows[rowIndex - 1] ?? before))}
    </InvertedScrollItem>
  ),
  (previous, next) =>
    previous.before === next.before &&
    previous.extraData === next.extraData &&
    previous.rows.length === next.rows.length &&
    previous.rows.every((row, rowIndex) => row === next.rows[rowIndex]),
);

const styles = StyleSheet.create({
  fill: { flex: 1 },
  jump: { ...elevation.md, position: 'absolute', right: 14, bottom: 14, borderRadius: radius.lg },
});
