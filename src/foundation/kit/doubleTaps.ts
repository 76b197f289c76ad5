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

/**
 * Whether a touch was meant for what lay there before: it comes right behind the change, or once more to the place
 * of the touch that brought the change about.
 */
function isStray({ pageX: x, pageY: y }: { pageX: number; pageY: number }): boolean {
  const now = performance.now();
  const isThere = Math.hypot(x - taken.x, y - taken.y) < SAME_PLACE;
  const isAgain = isThere && taken.at <= changedAt && now - changedAt < IMPATIENT_MS;
  if (isAgain || now - changedAt < DOUBLE_TAP_MS) return true;
  taken = { x, y, at: now };
  return false;
}

/**
 * For the view around the whole app and the one in each modal. Whoever taps twice means one button, and not the one
 * that has taken its place: Save after Checkout, the next customer's order after Deliver, the microphone after Send.
 */
export const withoutDoubleTaps = {
  onStartShouldSetResponderCapture({ nativeEvent }: GestureResponderEvent): boolean {
    // A modal stands in the app's view, so a touch in it may be asked about twice.
    if (answered?.touch !== nativeEvent) answered = { touch: nativeEvent, isStray: isStray(nativeEvent) };
    return answered.isStray;
  },
};

holdBackClicks(() => answered?.isStray ?? false);
