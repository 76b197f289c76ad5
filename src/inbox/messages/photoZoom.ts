/** Zoom and position of a photo. `x` and `y` are offsets before scaling. */
export type PhotoView = { scale: number; x: number; y: number };

export const WHOLE_PHOTO: PhotoView = { scale: 1, x: 0, y: 0 };

type Finger = { pageX: number; pageY: number };

const MIN_SCALE = 0.8;
const MAX_SCALE = 5;
const DOUBLE_TAP_SCALE = 2.5;
const DOUBLE_TAP_MS = 320;

const distance = ([one, other]: readonly Finger[]): number =>
  one && other ? Math.hypot(one.pageX - other.pageX, one.pageY - other.pageY) : 0;

/** Turns touches into zoom and position: two fingers zoom, one moves the photo, a double tap zooms in or out. */
export function createPhotoZoom() {
  let sight = WHOLE_PHOTO;
  let startSight = sight;
  let startFingers: readonly Finger[] = [];
  let lastStart = -Infinity;

  return {
    /**
     * Call when the first finger touches the photo, with the time in milliseconds. Returns the new view after a
     * double tap, or undefined for any other touch.
     */
    start(now: number): PhotoView | undefined {
      const isDouble = now - lastStart < DOUBLE_TAP_MS;
      lastStart = isDouble ? -Infinity : now;
      startFingers = [];
      if (!isDouble) return undefined;
      sight = sight.scale > 1.2 ? WHOLE_PHOTO : { ...WHOLE_PHOTO, scale: DOUBLE_TAP_SCALE };
      return sight;
    },

    move(fingers: readonly Finger[]): PhotoView {
      const [finger] = fingers;
      if (!finger) return sight;
      // When a finger is added or lifted, the photo stays where it is and moves on from there.
      if (fingers.length !== startFingers.length) {
        startFingers = fingers.map(({ pageX, pageY }) => ({ pageX, pageY }));
        startSight = sight;
      }
      const [first = finger] = startFingers;
      if (fingers.length > 1) {
        const scale = startSight.scale * (distance(fingers) / (distance(startFingers) || 1));
        sight = { ...startSight, scale: Math.min(MAX_SCALE, Math.max(MIN_SCALE, scale)) };
      } else if (startSight.scale > 1) {
        const { scale, x, y } = startSight;
        const right = finger.pageX - first.pageX;
        const down = finger.pageY - first.pageY;
        sight = { scale, x: x + right / scale, y: y + down / scale };
      }
      return sight;
    },

    /** Call when all fingers are lifted. Returns where the photo springs back to, or undefined if it stays. */
    end(): PhotoView | undefined {
      startFingers = [];
      if (sight.scale >= 1) return undefined;
      sight = WHOLE_PHOTO;
      return sight;
    },
  };
}
