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
import { RisingScroll, type RisingScrollHandle, Upright } from '../../platform/RisingScroll';
import { elevation, radius } from '../look/tokens';
import { IconButton } from './IconButton';

export type RisingListHandle = { toLatest: () => void };

type Row = { id: number };

type Props<Item extends Row> = {
  ref?: Ref<RisingListHandle>;
  /** The oldest first. */
  rows: readonly Item[];
  keyOf: (row: Item) => string;
  /** Whoever has just written a row comes down to see it. */
  isOwn: (row: Item) => boolean;
  /** Draws a row, which stands below another one. */
  draw: (row: Item, before: Item | undefined) => ReactElement;
  /** What the drawing depends on beside the row. */
  about?: unknown;
  /** Stands below the latest row. */
  foot?: ReactNode;
  /** Opaque, so that a browser moves what is drawn instead of painting it anew. */
  color: string;
  partStyle?: StyleProp<ViewStyle>;
};

/** So much stands ready above and below the screen. */
const AHEAD = 800;
/** The list thinks again after so much of a scroll. */
const STEP = 200;
/** From here on the newest row is out of sight. */
const FAR = 160;
/** Parts that are always there, for whoever comes back from far up. */
const LATEST = 3;

const NONE: never[] = [];

/**
 * A conversation, which grows from the bottom. How high a row is shows only when it is drawn, so the list
 * is drawn upwards part by part, as far as somebody looks. Parts that are out of sight leave their height.
 */
export function RisingList<Item extends Row>({
  ref,
  rows,
  keyOf,
  isOwn,
  draw,
  about,
  foot,
  color,
  partStyle,
}: Props<Item>) {
  const screen = useWindowDimensions();
  const scroller = useRef<RisingScrollHandle>(null);
  const [at, setAt] = useState(0);
  const [isFar, setFar] = useState(false);
  const [heights, setHeights] = useState<ReadonlyMap<string, number>>(new Map());
  // The page itself stands first.
  const shown = useDeferredValue<readonly Item[]>(rows, NONE);

  const toLatest = (): void => scroller.current?.toBottom(true);
  useImperativeHandle(ref, () => ({ toLatest }));
  const newest = shown.at(-1);
  const newestKey = newest && keyOf(newest);
  /** Whoever reads further up is left there. */
  const follow = useEffectEvent(() => {
    if (!isFar || (newest && isOwn(newest))) toLatest();
  });
  useEffect(() => {
    if (newestKey) follow();
  }, [newestKey]);
  const show = useEffectEvent(toLatest);
  const { visible: isTyping } = useKeyboard();
  useEffect(() => {
    if (!isTyping) return undefined;
    const timer = setTimeout(() => show(), 60);
    return () => clearTimeout(timer);
  }, [isTyping]);

  const measure = (key: string, height: number): void =>
    startTransition(() =>
      setHeights((known) => (known.get(key) === height ? known : new Map(known).set(key, height))),
    );

  // By hand: worked out anew with each step of a scroll, some thousand rows took half of its time.
  const { parts, keys } = useMemo(() => {
    const made = partsOf(shown);
    return { parts: made, keys: made.map(([first]) => keyOf(first!)) };
  }, [shown, keyOf]);
  /** From here on down the list has been drawn before. */
  const top = keys.findIndex((key) => heights.has(key));
  const drawn = [];
  let below = 0;
  /** What the parts out of sight between those drawn take up. */
  let left = 0;
  for (let place = parts.length - 1; place >= 0 && below < at + screen.height + AHEAD; place--) {
    const key = keys[place]!;
    const height = heights.get(key);
    const isNear = height === undefined || below + height > at - AHEAD || place >= parts.length - LATEST;
    if (isNear) {
      if (left) drawn.push(<View key={`below ${key}`} style={{ height: left }} />);
      left = 0;
      drawn.push(
        <Part
          key={key}
          name={key}
          rows={parts[place]!}
          before={parts[place - 1]?.at(-1)}
          about={about}
          draw={draw as PartProps['draw']}
          style={partStyle}
          onMeasure={measure}
        />,
      );
    } else left += height;
    // Whether more is wanted shows when this one stands.
    if (height === undefined && (top < 0 || place < top)) break;
    below += height ?? 0;
  }

  return (
    <View style={styles.fill}>
      <RisingScroll
        ref={scroller}
        color={color}
        onMove={(offset) => {
          const step = Math.round(offset / STEP) * STEP;
          if (step !== at) startTransition(() => setAt(step));
          if (offset > FAR !== isFar) setFar(offset > FAR);
        }}
      >
        {!!foot && (
          <Upright key="foot" style={partStyle}>
            {foot}
          </Upright>
        )}
        {drawn}
      </RisingScroll>
      {isFar && (
        <View style={styles.jump}>
          <IconButton icon="chevron-down" label="Jump to latest" size={42} iconSize={22} onPress={toLatest} />
        </View>
      )}
    </View>
  );
}

const LONGEST_PART = 8;
const USUAL_PART = 4;

/**
 * Rows that are drawn in one go, few enough for a slow phone. Where a part begins is seen from the row itself,
 * so that older and newer ones leave the others together.
 */
function partsOf<Item extends Row>(rows: readonly Item[]): Item[][] {
  const parts: Item[][] = [];
  for (const row of rows) {
    const part = parts.at(-1);
    if (!part || part.length === LONGEST_PART || row.id % USUAL_PART === 0) parts.push([row]);
    else part.push(row);
  }
  return parts;
}

type PartProps = {
  name: string;
  rows: readonly Row[];
  /** The last one of the part above. */
  before: Row | undefined;
  about: unknown;
  draw: (row: Row, before: Row | undefined) => ReactElement;
  style: StyleProp<ViewStyle>;
  onMeasure: (name: string, height: number) => void;
};

const Part = memo(
  ({ name, rows, before, draw, style, onMeasure }: PartProps) => (
    <Upright style={style} onHeight={(height) => onMeasure(name, height)}>
      {rows.map((row, nth) => draw(row, rows[nth - 1] ?? before))}
    </Upright>
  ),
  (one, other) =>
    one.before === other.before &&
    one.about === other.about &&
    one.rows.length === other.rows.length &&
    one.rows.every((row, nth) => row === other.rows[nth]),
);

const styles = StyleSheet.create({
  fill: { flex: 1 },
  jump: { ...elevation.md, position: 'absolute', right: 14, bottom: 14, borderRadius: radius.lg },
});
