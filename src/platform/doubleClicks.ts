/** Nothing to do on a phone: a press there belongs to the view that has answered its touch. */
export function holdBackClicks(_isStray: () => boolean): void {}
