import { BUTTONS, contains, intersection, type Point, type Rect, STATUS_BAR } from './android/display.ts';
import { alphaOf, isClipping, isScroller, type NativeView, pointIn } from './android/nativeViews.ts';
import { isControl, isDisabledControl, nameOf } from './reading.ts';
import type { Screen, View } from './android/screen.ts';

export const middleOf = ({ x, y, width, height }: Rect): Point => ({ x: x + width / 2, y: y + height / 2 });
export const isEmpty = ({ width, height }: Rect): boolean => width < 1 || height < 1;

/** The part of the display on which the app can be seen and touched. */
function openDisplay(screen: Screen): Rect {
  const { width, height } = screen.device.display;
  const covered = Math.max(BUTTONS, screen.fields.keyboardHeight);
  return { x: 0, y: STATUS_BAR, width, height: height - STATUS_BAR - covered };
}

/** The part of a view that is not cut off by a list, a box or the end of the display. */
export function seenPart(screen: Screen, view: View): Rect {
  const place = screen.placeIn(undefined, view);
  const boxes = screen.parentsOf(view).filter(isClipping);
  return boxes.reduce(
    (part, box) => intersection(part, screen.placeIn(undefined, box)),
    intersection(place, openDisplay(screen)),
  );
}

/** The native views at a point, from front to back. Raised ones are drawn over their siblings, and still touched after them. */
export function viewsAt(native: NativeView, point: Point, screen: Screen): View[] {
  const { width, height } = native.frame;
  const isInside = contains({ x: 0, y: 0, width, height }, point);
  if (!isInside && isClipping(native.view)) return [];
  const heightOf = ({ view }: NativeView): number => Number(view.props.elevation ?? 0);
  const within = native.children
    .toSorted((one, other) => heightOf(one) - heightOf(other))
    .toReversed()
    .flatMap((child) => {
      const place = pointIn(native, child, point, screen.geometry);
      return place ? viewsAt(child, place, screen) : [];
    });
  return isInside ? [...within, native.view] : within;
}

/** What hides a view at a point. */
function coverOf(screen: Screen, view: View, point: Point): View | undefined {
  for (const one of viewsAt(screen.window, point, screen)) {
    if (screen.pathTo(one).some(({ tag }) => tag === view.tag)) return undefined;
    if (alphaOf(one.props.backgroundColor) > 0.5 || isControl(one) || isDisabledControl(one)) return one;
  }
  return undefined;
}

const describe = (view: View): string => `"${nameOf(view).slice(0, 60) || view.name}"`;

/** The places at which a person might tap, as shares of the width and height of what can be seen. */
const PLACES = [0.5, 0.35, 0.65, 0.2, 0.8, 0.08, 0.92, 0.03, 0.97];

/** Half the height of a fingertip. */
const FINGER = 8;

/** The place of a view at which a person would tap it, which is the middle of what can be seen; or why there is none. */
export function aimAt(screen: Screen, view: View): Point | string {
  const place = screen.placeIn(undefined, view);
  if (isEmpty(place)) return `${describe(view)} has no size`;
  const part = seenPart(screen, view);
  if (isEmpty(part)) return `${describe(view)} is outside the display`;
  const middle = middleOf(part);
  const points = PLACES.flatMap((along) =>
    PLACES.map((across) => ({ x: part.x + part.width * across, y: part.y + part.height * along })),
  );
  const distance = ({ x, y }: Point): number => Math.hypot(x - middle.x, y - middle.y);
  points.sort((one, other) => distance(one) - distance(other));
  /** Whether nothing else is within a finger's reach. Buttons also take taps that land beside them. */
  const isClear = ({ x, y }: Point): boolean =>
    [-FINGER, FINGER].every((way) => {
      const along = Math.min(Math.max(y + way, part.y), part.y + part.height - 1);
      return !coverOf(screen, view, { x, y: along });
    });
  const isFree = (point: Point): boolean => !coverOf(screen, view, point);
  const free = points.find((point) => isFree(point) && isClear(point)) ?? points.find(isFree);
  return free ?? `${describe(view)} is covered by ${describe(coverOf(screen, view, points[0]!)!)}`;
}

/** Why a tap there does not reach the view; undefined if it does. */
export function missOf(screen: Screen, view: View, point: Point): string | undefined {
  const target = screen.targetAt(point);
  const path = target ? screen.pathTo(target) : [];
  const at = path.findIndex(({ tag }) => tag === view.tag);
  const other = path.slice(0, Math.max(0, at)).find(isControl);
  if (at >= 0 && !other) return undefined;
  const got = other ?? path.find(isControl) ?? target;
  // A heading that stays in place while the list scrolls has the same buttons as the one below it.
  if (got && isControl(got) && nameOf(got) === nameOf(view)) return undefined;
  return `A tap on ${describe(view)} goes to ${got ? describe(got) : (screen.coverAt(point) ?? 'nothing')}`;
}

/** How far a list can still be scrolled down; 0 for other views. */
export function remainingOf(screen: Screen, view: View): number {
  if (view.name !== 'RCTScrollView' || isEmpty(seenPart(screen, view))) return 0;
  return Math.floor(screen.scrolling.rangeOf(view).y - screen.scrolling.offsetOf(view).y);
}

/** How far the middle of a view is from the middle of a list. */
function wayToMiddle(screen: Screen, view: View, list: Rect): Point {
  const [from, to] = [middleOf(list), middleOf(screen.placeIn(undefined, view))];
  return { x: to.x - from.x, y: to.y - from.y };
}

/** The list or row that has to scroll to show more of a view, and how far. */
export function hiddenBy(screen: Screen, view: View): { list: View; shift: Point } | undefined {
  const open = openDisplay(screen);
  const lists = screen.parentsOf(view).filter(isScroller).toReversed();
  for (const list of lists) {
    const part = intersection(screen.placeIn(undefined, list), open);
    const { x, y } = wayToMiddle(screen, view, part);
    const isRow = list.name === 'AndroidHorizontalScrollView';
    const isSeen = isRow ? Math.abs(x) < part.width / 2 : Math.abs(y) < part.height / 2;
    if (!isEmpty(part) && !isSeen) return { list, shift: isRow ? { x, y: 0 } : { x: 0, y } };
  }
  // A button may float over it. People then scroll it to where it is free.
  const list = lists.findLast(({ name }) => name === 'RCTScrollView');
  if (!list || typeof aimAt(screen, view) !== 'string') return undefined;
  return { list, shift: { x: 0, y: wayToMiddle(screen, view, seenPart(screen, list)).y } };
}
