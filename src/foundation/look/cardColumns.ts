/** How many cards stand side by side in so wide a list. */
export const cardColumns = (width: number): number => (width >= 1100 ? 3 : width >= 600 ? 2 : 1);

/** How many rows stand side by side that hold a quantity and its field or buttons: they need more room than a card. */
export const rowColumns = (width: number): number => (width >= 720 ? 2 : 1);

/** How many tiles stand side by side that are mostly a picture: three on a phone held upright. */
export const tileColumns = (width: number): number => Math.max(3, Math.floor(width / 160));
