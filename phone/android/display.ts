export type Point = { x: number; y: number };
export type Rect = Point & { width: number; height: number };

/** The display of a phone, or of a tablet as it is held. All sizes are in dp. */
export type Display = {
  width: number;
  height: number;
  /** Pixels per dp. */
  density: number;
  /** How much larger than usual the user has set the letters. */
  fontScale: number;
};

/** The heights of what the system covers at the top and at the bottom: the status bar, and the navigation buttons. */
export const STATUS_BAR = 24;
export const BUTTONS = 48;

export const DISPLAYS = {
  phone: { width: 360, height: 780, density: 3, fontScale: 1 },
  small: { width: 320, height: 640, density: 2, fontScale: 1 },
  tablet: { width: 800, height: 1280, density: 2, fontScale: 1 },
} satisfies Record<string, Display>;

export const isTablet = ({ width, height }: Display): boolean => Math.min(width, height) >= 600;

export const contains = ({ x, y, width, height }: Rect, point: Point): boolean =>
  point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;

export function intersection(one: Rect, other: Rect): Rect {
  const [x, y] = [Math.max(one.x, other.x), Math.max(one.y, other.y)];
  return {
    x,
    y,
    width: Math.max(0, Math.min(one.x + one.width, other.x + other.width) - x),
    height: Math.max(0, Math.min(one.y + one.height, other.y + other.height) - y),
  };
}
