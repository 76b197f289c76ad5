/** How many cards fit side by side in a list of this width. */
export const cardColumns = (width: number): number => (width >= 1100 ? 3 : width >= 600 ? 2 : 1);

/** How many items fit side by side if each has a quantity field or buttons, which need more room than a card. */
export const rowColumns = (width: number): number => (width >= 720 ? 2 : 1);

/** How many tiles fit side by side if they are mostly a picture. At least three, as on a phone held upright. */
export const tileColumns = (width: number): number => Math.max(3, Math.floor(width / 160));
