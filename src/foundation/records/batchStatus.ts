/**
 * Where a batch stands, in the back office's words. A batch is taken as soon as it waits no longer:
 * only a waiting one rings, and only a made one is finished.
 */
const COOKING: readonly string[] = ['preparing', 'running'];
const MADE: readonly string[] = ['completed', 'done'];

/** Sent to the factory, and nobody has accepted it yet. */
export const isBatchWaiting = (status: string): boolean => status === 'queued';
export const isCooking = (status: string): boolean => COOKING.includes(status);
/** Still to be made, or being made. */
export const isBatchOpen = (status: string): boolean =>
  isBatchWaiting(status) || status === 'accepted' || isCooking(status);
/** Weighed in. */
export const isMade = (status: string): boolean => MADE.includes(status);
