/** As long as a phone waits for the second tap of a double tap. */
export const DOUBLE_TAP_MS = 300;

let changedAt = -Infinity;

/** A modal has come or gone, or what was pressed has left its row: something else lies under the finger now. */
export function noteScreenChange(): void {
  changedAt = performance.now();
}

/**
 * For the view around the whole app. Whoever taps twice means one button, and not the one that has
 * taken its place: Save after Checkout, another product after Add to Cart, the next bill's cross.
 */
export const withoutDoubleTaps = {
  onStartShouldSetResponderCapture: (): boolean => performance.now() - changedAt < DOUBLE_TAP_MS,
};
