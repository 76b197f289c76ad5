/** Dates tell whole seconds and are as old as their way here: clocks so close go alike. */
const SLACK_MS = 5_000;

/** How far the back office's clock is ahead of the phone's. */
let aheadMs = 0;
let isHeard = false;

/**
 * The shop's time. Phones are set by hand, and one that is wrong by minutes must not say so of orders, nor look
 * in the wrong minute for what was booked. What is measured on the phone alone, such as a pause between two
 * taps, goes by `performance.now()`, which nobody can set.
 */
export const clock = {
  /** In milliseconds since the epoch. */
  now: (): number => Date.now() + aheadMs,

  /** What the phone's own clock shows at a moment: Android's alarms go by that one. */
  onPhone: (moment: number): Date => new Date(moment - aheadMs),

  /** Takes the time from the `Date` header of an answer that arrived so long ago. Tells how far it is ahead, where that is news. */
  hear(date: string | null | undefined, agoMs = 0): number | undefined {
    const heardMs = Date.parse(date ?? '') + agoMs - Date.now();
    if (Number.isNaN(heardMs)) return undefined;
    isHeard = true;
    if (Math.abs(heardMs - aheadMs) <= SLACK_MS) return undefined;
    return (aheadMs = Math.round(heardMs));
  },

  /** Goes by what an earlier run has heard, until there is an answer. */
  recall(heardMs: number): void {
    if (!isHeard) aheadMs = heardMs;
  },
};
