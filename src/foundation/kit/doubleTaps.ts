import { useEffect, useRef } from 'react';
import type { GestureResponderEvent } from 'react-native';

/** As long as a phone waits for the second tap of a double tap. */
export const DOUBLE_TAP_MS = 300;
/** Whoever thinks that the first tap was lost taps the same place again within this time of its effect. */
const IMPATIENT_MS = 800;
/** As long as it takes to see that something else lies under the finger now. */
export const SURPRISE_MS = 600;
/** A thumb comes down again so near, in points. */
const SAME_PLACE = 40;

let changedAt = -Infinity;
let turnedAt = -Infinity;

/** Rows have moved, an amount has changed, a modal has come or gone: another thing may lie under a finger. */
export function noteScreenChange(): void {
  changedAt = performance.now();
}

/** What was pressed does something else now: "Ready" stands where "Accept" was. */
export function notePressedTurned(): void {
  turnedAt = performance.now();
}

/** The last touch that was meant for what lay there, and what it has pressed. */
let taken: { x: number; y: number; at: number; pressed?: Element; top?: number } = {
  x: 0,
  y: 0,
  at: -Infinity,
};

/** A row goes with its button, and the next one moves up. */
const hasGone = ({ pressed, top = 0 }: typeof taken): boolean =>
  !!pressed && (!pressed.isConnected || Math.abs(pressed.getBoundingClientRect().top - top) > SAME_PLACE / 2);

/** Whether a touch comes right behind a change, or once more to the place of the touch that brought the change about. */
function isMeantForFormer({ pageX: x, pageY: y }: { pageX: number; pageY: number }): boolean {
  const now = performance.now();
  const since = Math.max(changedAt, turnedAt, hasGone(taken) ? taken.at : -Infinity);
  const isAgain = taken.at <= since && Math.hypot(x - taken.x, y - taken.y) < SAME_PLACE;
  if (now - changedAt < DOUBLE_TAP_MS || (isAgain && now - since < IMPATIENT_MS)) return true;
  taken = { x, y, at: now };
  return false;
}

let last: { touch?: unknown; at: number; strayAt: number } = { at: -Infinity, strayAt: -Infinity };

/** For the view around the whole app and the one in each modal, which see each touch first and leave it alone. */
export const seesTouches = {
  onStartShouldSetResponderCapture({ nativeEvent }: GestureResponderEvent): boolean {
    // A modal stands in the app's view, so a touch in it may be seen twice.
    if (last.touch === nativeEvent) return false;
    const at = performance.now();
    last = { touch: nativeEvent, at, strayAt: isMeantForFormer(nativeEvent) ? at : -Infinity };
    return false;
  },
};

type Press = Pick<GestureResponderEvent, 'nativeEvent' | 'currentTarget'> | void;

/** A single click of a mouse: whoever points at something sees it. */
function isPointed(press: Press): boolean {
  const { pointerType, detail = 0 } = (press?.nativeEvent ?? {}) as Partial<PointerEvent>;
  return pointerType === 'mouse' && detail < 2;
}

/**
 * The one rule for quick fingers. What only opens or leaves something reacts at once, always. What changes something
 * that one more tap does not take back goes through this, and takes no tap that was meant for what lay there a moment
 * ago: Save behind Checkout, the next customer's Deliver, the microphone after Send. `Button` does so by itself where
 * it has work to show (`busy`) or takes a form.
 */
export const meant =
  (act: () => unknown) =>
  (press: Press): void => {
    const isStray = performance.now() - last.strayAt < IMPATIENT_MS;
    // The next press may come without a touch, from a keyboard or a screen reader.
    last.strayAt = -Infinity;
    if (isStray && !isPointed(press)) return;
    const pressed = press?.currentTarget as Element | undefined;
    if (pressed?.isConnected) taken = { ...taken, pressed, top: pressed.getBoundingClientRect().top };
    act();
  };

/**
 * For what comes by itself, whenever it likes, to where something else was just about to be pressed: a banner, a bell. It
 * takes no tap of its first moment, also where it only opens something, and holds up nothing beside it.
 */
export function useOnceSeen(act: () => void): (press: Press) => void {
  const cameAt = useRef(0);
  useEffect(() => {
    cameAt.current = performance.now();
  }, []);
  return (press) => {
    const since = last.at - cameAt.current;
    // The next press may come without a touch, from a keyboard or a screen reader.
    last.at = -Infinity;
    if (since < 0 || since > SURPRISE_MS || isPointed(press)) act();
  };
}
