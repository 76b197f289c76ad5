/** How a photo is seen: the offset counts in its own size and grows with it. */
export type Sight = { scale: number; x: number; y: number };

export const WHOLE: Sight = { scale: 1, x: 0, y: 0 };

type Finger = { pageX: number; pageY: number };

const LEAST = 0.8;
const MOST = 5;
const CLOSE = 2.5;
const DOUBLE_TAP_MS = 320;

const distance = ([one, other]: readonly Finger[]): number =>
  one && other ? Math.hypot(one.pageX - other.pageX, one.pageY - other.pageY) : 0;

/** Follows the fingers on a photo: two of them make it larger or smaller, one pulls it, a double tap does both. */
export function photoZoom() {
  let sight = WHOLE;
  let before = sight;
  let from: readonly Finger[] = [];
  let lastStart = -Infinity;

  return {
    /** A first finger comes down at this time; answers where a double tap leads, undefined for any other. */
    start(now: number): Sight | undefined {
      const isDouble = now - lastStart < DOUBLE_TAP_MS;
      lastStart = isDouble ? -Infinity : now;
      from = [];
      if (!isDouble) return undefined;
      sight = sight.scale > 1.2 ? WHOLE : { ...WHOLE, scale: CLOSE };
      return sight;
    },

    move(fingers: readonly Finger[]): Sight {
      const [finger] = fingers;
      if (!finger) return sight;
      // Whenever a finger comes or goes the photo stays where it is, and follows from there.
      if (fingers.length !== from.length) {
        from = fingers.map(({ pageX, pageY }) => ({ pageX, pageY }));
        before = sight;
      }
      const [first = finger] = from;
      if (fingers.length > 1) {
        const scale = before.scale * (distance(fingers) / (distance(from) || 1));
        sight = { ...before, scale: Math.min(MOST, Math.max(LEAST, scale)) };
      } else if (before.scale > 1) {
        const { scale, x, y } = before;
        const right = finger.pageX - first.pageX;
        const down = finger.pageY - first.pageY;
        sight = { scale, x: x + right / scale, y: y + down / scale };
      }
      return sight;
    },

    /** All fingers are up; answers where the photo springs back to, undefined when it stays. */
    end(): Sight | undefined {
      from = [];
      if (sight.scale >= 1) return undefined;
      sight = WHOLE;
      return sight;
    },
  };
}
