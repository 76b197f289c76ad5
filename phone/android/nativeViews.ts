import { contains, type Point, type Rect } from './display.ts';
import type { View } from './screen.ts';

/** A view as Android has it. React's views that show nothing themselves are missing. */
export type NativeView = {
  view: View;
  /** Where it lies in its parent, before that has scrolled. */
  frame: Rect;
  /** The area that its content takes up, without what animations have moved. */
  reach: Rect;
  children: NativeView[];
};

/** What decides where a view is, besides React's own properties. */
export type Geometry = {
  frameOf: (view: View) => Rect;
  /** How far the content of a list or row has scrolled. */
  scrolledTo: (view: View) => Point;
  /** The view's properties with those that animations have changed. */
  propsOf: (view: View) => View['props'];
};

type Transform = { translateX: number; translateY: number; scaleX: number; scaleY: number };

/** How a view is moved and scaled, around its middle. Inverted lists have a negative scale. */
export function transformOf({ transform }: View['props']): Transform {
  const steps = Array.isArray(transform) ? (transform as Partial<Transform & { scale: number }>[]) : [];
  const {
    scale = 1,
    translateX = 0,
    translateY = 0,
    ...rest
  } = Object.assign({}, ...steps) as Partial<Transform & { scale: number }>;
  return { translateX, translateY, scaleX: scale, scaleY: scale, ...rest };
}

const VIRTUAL = ['RCTRawText', 'RCTVirtualText'];
const hasNoNativeView = ({ name, props }: View): boolean =>
  VIRTUAL.includes(name) || props.display === 'none';
const orderOf = ({ props }: View): number => Number(props.zIndex ?? 0);
const isPlain = ({ name }: View): boolean => name === 'RCTView';
export const isScroller = ({ name }: View): boolean =>
  name === 'RCTScrollView' || name === 'AndroidHorizontalScrollView';
export const isClipping = (view: View): boolean =>
  isScroller(view) || view.props.overflow === 'hidden' || view.props.overflow === 'scroll';

export const alphaOf = (color: unknown): number => (typeof color === 'number' ? (color >>> 24) / 255 : 0);

const isUsual = (value: unknown): boolean => ['auto', 'normal', 'undefined', 'null'].includes(String(value));

/** Whether a view's children are in a native view of its own (ViewShadowNode.cpp, `formsStackingContext`). */
export function holdsChildren(view: View): boolean {
  const { props } = view;
  return (
    !isPlain(view) ||
    props.collapsable === false ||
    ['none', 'box-only'].includes(String(props.pointerEvents)) ||
    !!props.nativeID ||
    !!props.accessible ||
    (typeof props.opacity === 'number' && props.opacity !== 1) ||
    (Array.isArray(props.transform) && props.transform.length > 0) ||
    typeof props.zIndex === 'number' ||
    props.display === 'none' ||
    isClipping(view) ||
    !!props.elevation ||
    alphaOf(props.shadowColor) > 0 ||
    !!props.removeClippedSubviews ||
    !!props.accessibilityViewIsModal ||
    !!props.accessibilityElementsHidden ||
    (Array.isArray(props.filter) && props.filter.length > 0) ||
    !isUsual(props.importantForAccessibility) ||
    !isUsual(props.mixBlendMode) ||
    !isUsual(props.isolation) ||
    !isUsual(props.cursor) ||
    Object.keys(props).some((name) => /^on(Pointer|Touch|Click|.*Responder)/.test(name) && props[name])
  );
}

const withSlop = ({ props }: View, { x, y, width, height }: Rect): Rect => {
  const { hitSlop: slop } = props;
  const edges = typeof slop === 'number' ? { top: slop, right: slop, bottom: slop, left: slop } : slop;
  const { top = 0, right = 0, bottom = 0, left = 0 } = (edges ?? {}) as Record<string, number>;
  return { x: x - left, y: y - top, width: width + left + right, height: height + top + bottom };
};

/** The area of a view and of all that it contains (YogaLayoutableShadowNode.cpp, `getContentBounds`). */
function reachOf(view: View, { width, height }: Rect, children: NativeView[]): Rect {
  let [left, top, right, bottom] = [0, 0, width, height];
  if (!isClipping(view))
    for (const { view: child, frame, reach } of children)
      for (const area of [withSlop(child, frame), { ...reach, x: frame.x + reach.x, y: frame.y + reach.y }]) {
        left = Math.min(left, area.x);
        top = Math.min(top, area.y);
        right = Math.max(right, area.x + area.width);
        bottom = Math.max(bottom, area.y + area.height);
      }
  return { x: left, y: top, width: right - left, height: bottom - top };
}

const FORMS_VIEW =
  /^(testID|boxShadow|focusable|needsOffscreenAlphaCompositing|native(Back|Fore)groundAndroid)$/;

/** Whether Android has a view for this one (`formsView` in the same file). */
export const isNative = (view: View): boolean =>
  holdsChildren(view) ||
  alphaOf(view.props.backgroundColor) > 0 ||
  Object.keys(view.props).some(
    (name) => (FORMS_VIEW.test(name) || /^border.*Width$/.test(name)) && view.props[name],
  );

/**
 * Returns the native views in a view of React's, in the order in which Android draws them
 * (sliceChildShadowNodeViewPairs.cpp).
 */
export function nativeViewsIn(parent: View, geometry: Geometry): NativeView[] {
  const found: NativeView[] = [];
  const collect = (views: View[], { x, y }: Point): void => {
    for (const view of views) {
      if (hasNoNativeView(view)) continue;
      const own = geometry.frameOf(view);
      const frame = { ...own, x: own.x + x, y: own.y + y };
      const isHolder = holdsChildren(view);
      if (isNative(view)) {
        const children = isHolder && view.name !== 'RCTText' ? nativeViewsIn(view, geometry) : [];
        found.push({ view, frame, reach: reachOf(view, frame, children), children });
      }
      if (!isHolder) collect(view.children, frame);
    }
  };
  collect(parent.children, { x: 0, y: 0 });
  return found.toSorted((one, other) => orderOf(one.view) - orderOf(other.view));
}

/** The tags of the same views, without those that they contain. */
export function nativeTagsIn({ children }: View): number[] {
  const collect = (views: View[]): View[] =>
    views
      .filter((view) => !hasNoNativeView(view))
      .flatMap((view) => [
        ...(isNative(view) ? [view] : []),
        ...(holdsChildren(view) ? [] : collect(view.children)),
      ]);
  return collect(children)
    .toSorted((one, other) => orderOf(one) - orderOf(other))
    .map(({ tag }) => tag);
}

/** Views of which Android ignores `pointerEvents`, because they are no ReactPointerEventsView. */
const isDeafToPointerEvents = ({ name }: View): boolean =>
  /^(RCTText|RCTImageView|AndroidTextInput|AndroidSwitch|AndroidProgressBar|RNMapsMapView)$|^ViewManagerAdapter/.test(
    name,
  );

/** A disabled view lets touches through to what lies behind it (BaseViewManager.java, `setEnabled`). */
const isDisabled = ({ props }: View): boolean =>
  !!(props.accessibilityState as { disabled?: boolean } | null | undefined)?.disabled;

function isInside({ view, frame }: NativeView, point: Point): boolean {
  const { width, height } = frame;
  return contains(withSlop(view, { x: 0, y: 0, width, height }), point);
}

/** Where a part of a child lies in the parent, before that has scrolled. */
export function placeInParent(
  part: Rect,
  frame: Rect,
  { translateX, translateY, scaleX, scaleY }: Transform,
): Rect {
  const scaled = (start: number, size: number, room: number, scale: number): number =>
    (start + (scale < 0 ? size : 0) - room / 2) * scale + room / 2;
  return {
    x: frame.x + translateX + scaled(part.x, part.width, frame.width, scaleX),
    y: frame.y + translateY + scaled(part.y, part.height, frame.height, scaleY),
    width: part.width * Math.abs(scaleX),
    height: part.height * Math.abs(scaleY),
  };
}

/** A point of the parent in a child's own coordinates. Undefined if the child is shrunk to nothing. */
export function pointIn(
  parent: NativeView,
  child: NativeView,
  point: Point,
  geometry: Geometry,
): Point | undefined {
  const scrolled = geometry.scrolledTo(parent.view);
  const { translateX, translateY, scaleX, scaleY } = transformOf(geometry.propsOf(child.view));
  if (!scaleX || !scaleY) return undefined;
  const { width, height } = child.frame;
  const x = point.x + scrolled.x - child.frame.x - translateX;
  const y = point.y + scrolled.y - child.frame.y - translateY;
  return { x: (x - width / 2) / scaleX + width / 2, y: (y - height / 2) / scaleY + height / 2 };
}

/**
 * Finds the view that gets a touch at a point of `native`, as TouchTargetHelper.kt does. Children that were added last are
 * asked first.
 */
export function touchTarget(native: NativeView, point: Point, geometry: Geometry): View | undefined {
  const { view, children } = native;
  let pointerEvents = isDeafToPointerEvents(view) ? 'auto' : String(view.props.pointerEvents ?? 'auto');
  if (isDisabled(view)) {
    if (pointerEvents === 'auto') pointerEvents = 'box-none';
    if (pointerEvents === 'box-only') pointerEvents = 'none';
  }
  if (pointerEvents === 'none') return undefined;
  const isHit = isInside(native, point);
  if (pointerEvents !== 'box-only') {
    if (!isHit && (isClipping(view) || !contains(native.reach, point))) return undefined;
    for (const child of children.toReversed()) {
      const place = pointIn(native, child, point, geometry);
      const target = place && touchTarget(child, place, geometry);
      if (target) return target;
    }
  }
  return isHit && pointerEvents !== 'box-none' ? view : undefined;
}
