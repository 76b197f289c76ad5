export type Edges = { top: number; right: number; bottom: number; left: number };
export type Point = { x: number; y: number };
export type Rect = Point & { width: number; height: number };

/** A phone's display as it is held. All sizes are in dp. */
export type Display = {
  width: number;
  height: number;
  /** Pixels per dp. */
  density: number;
  /** How much larger than usual the user has set the letters. */
  fontScale: number;
  /** Covered by the status bar and the camera. */
  cutout: Edges;
  /** Covered by the navigation buttons. */
  buttons: Edges;
};

const NONE: Edges = { top: 0, right: 0, bottom: 0, left: 0 };
const STATUS_BAR = 24;
const BUTTONS = 48;

const upright = (width: number, height: number, density: number): Display => ({
  width,
  height,
  density,
  fontScale: 1,
  cutout: { ...NONE, top: STATUS_BAR },
  buttons: { ...NONE, bottom: BUTTONS },
});

export const DISPLAYS = {
  phone: upright(360, 780, 3),
  small: upright(320, 640, 2),
  tablet: upright(800, 1280, 2),
};

export const isSideways = ({ width, height }: Display): boolean => width > height;

/** The display after the device was turned. The buttons and the camera of a phone are then at its sides. */
export function turned({ width, height, ...rest }: Display): Display {
  const next = { ...rest, width: height, height: width };
  if (Math.min(width, height) >= 600) return next;
  return width > height
    ? { ...next, cutout: { ...NONE, top: STATUS_BAR }, buttons: { ...NONE, bottom: BUTTONS } }
    : {
        ...next,
        cutout: { ...NONE, top: STATUS_BAR, left: STATUS_BAR },
        buttons: { ...NONE, right: BUTTONS },
      };
}

/** The app's own window. It ends at navigation buttons at its side (EdgeToEdgeReactViewGroup.kt, `setupWindowInsets`). */
export const ownWindow = ({ width, height, buttons: { left, right } }: Display): Rect => ({
  x: left,
  y: 0,
  width: width - left - right,
  height,
});

/** What the system covers of the app's own window. */
export function ownInsetsOf(display: Display): Edges {
  const { left, right } = display.buttons;
  const covered = insetsOf(display);
  return { ...covered, left: covered.left - left, right: covered.right - right };
}

/** What the system covers of the display. */
export const insetsOf = ({ cutout, buttons }: Display): Edges => ({
  top: cutout.top + buttons.top,
  right: cutout.right + buttons.right,
  bottom: cutout.bottom + buttons.bottom,
  left: cutout.left + buttons.left,
});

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
