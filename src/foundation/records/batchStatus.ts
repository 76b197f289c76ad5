/**
 * The status of a batch, as the back office names it. Only a waiting batch rings, and a batch is finished
 * only once its output has been weighed.
 */
const COOKING: readonly string[] = ['preparing', 'running'];
const MADE: readonly string[] = ['completed', 'done'];

/** Sent to the factory, and nobody has accepted it yet. */
export const isBatchWaiting = (status: string): boolean => status === 'queued';
export const isBatchCooking = (status: string): boolean => COOKING.includes(status);
/** Still to be made, or being made. */
export const isBatchOpen = (status: string): boolean =>
  isBatchWaiting(status) || status === 'accepted' || isBatchCooking(status);
/** Finished: the output has been weighed. */
export const isBatchMade = (status: string): boolean => MADE.includes(status);
