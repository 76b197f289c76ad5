import {
  memo,
  type Ref,
  startTransition,
  useDeferredValue,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { IconButton } from '../foundation/kit/IconButton';
import { elevation } from '../foundation/tokens';
import { useKeyboard } from '../platform/keyboard';
import { RisingScroll, type RisingScrollHandle, Upright } from '../platform/RisingScroll';
import { type ChatMessage, isTempId } from './chatRecords';
import { type ChatRow, dayLabelOf, rowKey } from './conversation';
import type { MediaPreviewItem } from './mediaPreview';
import { MessageBubble } from './MessageBubble';
import { type StarKey, starKeyOf } from './useStars';

export type MessageListHandle = { toLatest: () => void };

/** They get the message, and do not depend on what the page showed when they were made. */
type Taps = {
  onMediaPress: (item: MediaPreviewItem) => void;
  onLongPress: (message: ChatMessage) => void;
  onRetryUpload: (message: ChatMessage) => void;
};

type Props = Taps & {
  ref: Ref<MessageListHandle>;
  /** The oldest first. */
  rows: readonly ChatRow[];
  starred: readonly StarKey[];
};

/** So much stands ready above and below the screen. */
const AHEAD = 800;
/** The list thinks again after so much of a scroll. */
const STEP = 200;
/** From here on the newest message is out of sight. */
const FAR = 160;
/** Parts that are always there, for whoever comes back from far up. */
const LATEST = 3;

export const CHAT_GROUND = '#EFEAE2';

const NONE: readonly ChatRow[] = [];

/**
 * A conversation, which grows from the bottom. How high a message is shows only when it is drawn, so the list
 * is drawn upwards part by part, as far as somebody looks. A part that is out of sight leaves its height.
 */
export function MessageList({ ref, rows, starred, ...taps }: Props) {
  const screen = useWindowDimensions();
  const scroller = useRef<RisingScrollHandle>(null);
  const [at, setAt] = useState(0);
  const [isFar, setFar] = useState(false);
  const [heights, setHeights] = useState<ReadonlyMap<string, number>>(new Map());
  // The page itself stands first.
  const shown = useDeferredValue(rows, NONE);
  const parts = partsOf(shown);

  const toLatest = (): void => scroller.current?.toBottom(true);
  useImperativeHandle(ref, () => ({ toLatest }));
  const newest = shown.at(-1);
  const newestKey = newest && rowKey(newest);
  /** Whoever reads further up is left there, unless they have written themselves. */
  const follow = useEffectEvent(() => {
    if (!isFar || (newest && isTempId(newest.id))) toLatest();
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

  const keys = parts.map(([first]) => rowKey(first!));
  /** From here on down the list has been drawn before. */
  const top = keys.findIndex((key) => heights.has(key));
  const drawn = [];
  let below = 0;
  for (let place = parts.length - 1; place >= 0 && below < at + screen.height + AHEAD; place--) {
    const key = keys[place]!;
    const height = heights.get(key);
    const isNear = height === undefined || below + height > at - AHEAD || place >= parts.length - LATEST;
    drawn.push(
      <Part
        key={key}
        name={key}
        rows={parts[place]!}
        before={parts[place - 1]?.at(-1)}
        height={isNear ? undefined : height}
        starred={starred}
        onMeasure={measure}
        {...taps}
      />,
    );
    // Whether more is wanted shows when this one stands.
    if (height === undefined && (top < 0 || place < top)) break;
    below += height ?? 0;
  }

  return (
    <View style={styles.fill}>
      <RisingScroll
        ref={scroller}
        color={CHAT_GROUND}
        onMove={(offset) => {
          const step = Math.round(offset / STEP) * STEP;
          if (step !== at) startTransition(() => setAt(step));
          if (offset > FAR !== isFar) setFar(offset > FAR);
        }}
      >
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
 * Messages that are drawn in one go, few enough for a slow phone. Where a part begins is seen from the message
 * itself, so that older and newer ones leave the others together.
 */
function partsOf(rows: readonly ChatRow[]): ChatRow[][] {
  const parts: ChatRow[][] = [];
  for (const row of rows) {
    const part = parts.at(-1);
    if (!part || part.length === LONGEST_PART || row.id % USUAL_PART === 0) parts.push([row]);
    else part.push(row);
  }
  return parts;
}

type PartProps = Taps & {
  name: string;
  rows: readonly ChatRow[];
  /** The last one of the part above. */
  before: ChatRow | undefined;
  /** Leaves this free instead of drawing anything. */
  height: number | undefined;
  starred: readonly StarKey[];
  onMeasure: (name: string, height: number) => void;
};

const Part = memo(
  function Part({ name, rows, before, height, starred, onMeasure, ...taps }: PartProps) {
    if (height !== undefined) return <View style={{ height }} />;
    return (
      <Upright style={styles.part} onLayout={({ nativeEvent }) => onMeasure(name, nativeEvent.layout.height)}>
        {rows.map((row, nth) => (
          <MessageBubble
            key={rowKey(row)}
            message={row}
            dayLabel={dayLabelOf(row, rows[nth - 1] ?? before)}
            isStarred={starred.includes(starKeyOf(row))}
            {...taps}
          />
        ))}
      </Upright>
    );
  },
  (one, other) =>
    one.height === other.height &&
    one.before === other.before &&
    one.starred === other.starred &&
    one.rows.length === other.rows.length &&
    one.rows.every((row, nth) => row === other.rows[nth]),
);

const styles = StyleSheet.create({
  fill: { flex: 1 },
  // Lets a browser skip the parts outside the screen when it paints.
  part: { paddingHorizontal: 10, overflow: 'hidden' },
  jump: { ...elevation.md, position: 'absolute', right: 14, bottom: 14, borderRadius: 21 },
});
