/**
 * Smaller differences are ignored: the `Date` header has no milliseconds, and its way to the phone takes time.
 */
const TOLERANCE_MS = 5_000;

/** How far the back office's clock is ahead of the phone's. */
let aheadMs = 0;
let isSynced = false;

/**
 * The back office's time. Phones are set by hand and may be minutes wrong: orders would show a wrong age, and
 * bills be searched for in the wrong minute. Use `performance.now()` for what is measured on the phone alone,
 * such as the pause between two taps, because nobody can set that clock.
 */
export const clock = {
  /** In milliseconds since the epoch. */
  now: (): number => Date.now() + aheadMs,

  /** Converts a time to the phone's own clock, which Android's alarms go by. */
  toPhoneTime: (moment: number): Date => new Date(moment - aheadMs),

  /**
   * Sets the time from the `Date` header of a response that arrived `agoMs` ago. Returns the new offset if it has
   * changed.
   */
  syncWithDateHeader(date: string | null | undefined, agoMs = 0): number | undefined {
    const heardMs = Date.parse(date ?? '') + agoMs - Date.now();
    if (Number.isNaN(heardMs)) return undefined;
    isSynced = true;
    if (Math.abs(heardMs - aheadMs) <= TOLERANCE_MS) return undefined;
    return (aheadMs = Math.round(heardMs));
  },

  /** Uses the offset that an earlier run of the app has stored, until the first response arrives. */
  restoreOffset(heardMs: number): void {
    if (!isSynced) aheadMs = heardMs;
  },
};
