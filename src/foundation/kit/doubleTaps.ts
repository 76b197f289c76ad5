import type { GestureResponderEvent } from 'react-native';
import { holdBackClicks } from '../../platform/doubleClicks';

/** As long as a phone waits for the second tap of a double tap. */
export const DOUBLE_TAP_MS = 300;
/** Whoever thinks that the first tap was lost taps the same place again within this time of its effect. */
const IMPATIENT_MS = 800;
/** A thumb comes down again so near, in points. */
const SAME_PLACE = 40;

let changedAt = -Infinity;

/** A modal has come or gone, or what was pressed has left its row: something else lies under the finger now. */
export function noteScreenChange(): void {
  changedAt = performance.now();
}

/** The last touch that pressed what it meant. */
let taken = { x: 0, y: 0, at: -Infinity };
let answered: { touch: unknown; isStray: boolean } | undefined;

type Touched = Pick<Element, 'isConnected' | 'getBoundingClientRect'>;

const LOOK_MS = 100;
/** An answer that takes longer than this brings about something that people have waited for and look at. */
const LONGEST_MS = 5000;

/** Where that touch came down, as long as nobody has seen it go. */
let pressed: { on: Touched; left: number; top: number } | undefined;
let goneAt = -Infinity;
let looking: ReturnType<typeof setInterval> | undefined;

/**
 * From now on taps in the same place are meant for what has come there, as "+" where "+ ADD" was: each of them counts.
 */
export function goOnThere(): void {
  clearInterval(looking);
  pressed = undefined;
}

/** Notes when what was pressed has gone or lies elsewhere: a row moves up, a bar goes with the last change saved. */
function look(): void {
  if (!pressed) return;
  const { on, left, top } = pressed;
  const now = on.isConnected && on.getBoundingClientRect();
  if (now && Math.hypot(now.left - left, now.top - top) < SAME_PLACE / 2) return;
  goneAt = performance.now();
  goOnThere();
}

function watch(on: Touched | null | undefined): void {
  goOnThere();
  if (!on?.isConnected) return;
  const { left, top } = on.getBoundingClientRect();
  pressed = { on, left, top };
  const until = performance.now() + LONGEST_MS;
  looking = setInterval(() => (performance.now() < until ? look() : goOnThere()), LOOK_MS);
}

/**
 * Whether a touch was meant for what lay there before: it comes right behind the change, or once more to the place
 * of the touch that brought the change about.
 */
function isStray({ pageX: x, pageY: y }: { pageX: number; pageY: number }): boolean {
  look();
  const now = performance.now();
  const isThere = Math.hypot(x - taken.x, y - taken.y) < SAME_PLACE;
  const last = Math.max(changedAt, goneAt);
  const isAgain = isThere && taken.at <= last && now - last < IMPATIENT_MS;
  if (isAgain || now - changedAt < DOUBLE_TAP_MS) return true;
  taken = { x, y, at: now };
  return false;
}

/**
 * For the view around the whole app and the one in each modal. Whoever taps twice means one button, and not the one
 * that has taken its place: Save after Checkout, the next customer's order after Deliver, the microphone after Send.
 */
export const withoutDoubleTaps = {
  onStartShouldSetResponderCapture({ nativeEvent, target }: GestureResponderEvent): boolean {
    // A modal stands in the app's view, so a touch in it may be asked about twice.
    if (answered?.touch !== nativeEvent) {
      answered = { touch: nativeEvent, isStray: isStray(nativeEvent) };
      if (!answered.isStray) watch(target as Touched | null);
    }
    return answered.isStray;
  },
  // The finger moves the page itself.
  onTouchCancel: goOnThere,
};

holdBackClicks(() => answered?.isStray ?? false);
