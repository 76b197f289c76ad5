import { contains, type Point } from '../android/display.ts';
import { isClipping, type NativeView, pointIn } from '../android/nativeViews.ts';
import type { Screen, View } from '../android/screen.ts';

/** Red, green and blue, from 0 to 255. */
type Colour = [number, number, number];

/** Views that draw pictures, whose colours are not known here. */
const PICTURES = /Image|Map|WebView|Camera|SVG/;

const read = (colour: unknown): { colour: Colour; alpha: number } | undefined => {
  if (typeof colour !== 'number') return undefined;
  const [alpha, red, green, blue] = [24, 16, 8, 0].map((bits) => (colour >>> bits) & 255) as [
    number,
    number,
    number,
    number,
  ];
  return { colour: [red, green, blue], alpha: alpha / 255 };
};

const over = (ground: Colour, ink: Colour, alpha: number): Colour =>
  ground.map((part, at) => part * (1 - alpha) + ink[at]! * alpha) as Colour;

/** What has been painted at a point so far. It is unknown on a picture. */
type Paint = { ground: Colour | undefined };
type Found = { ground: Colour; ink: Colour };

const inkOf = ({ props, children }: View): unknown => props.color ?? children.map(inkOf).find(Boolean);

/**
 * Paints the views at a point in the order in which Android draws them, until a text is reached. A view with an opacity
 * fades each of its parts alone, unless it has `needsOffscreenAlphaCompositing` (ReactViewGroup.kt,
 * `hasOverlappingRendering`).
 */
function paint(
  native: NativeView,
  { at, until, screen }: { at: Point; until?: View; screen: Screen },
  paper: Paint,
  fade: number,
): Found | undefined {
  const { view, frame, children } = native;
  const { opacity, backgroundColor, needsOffscreenAlphaCompositing } = screen.geometry.propsOf(view);
  const own = typeof opacity === 'number' ? opacity : 1;
  const isWhole = own < 1 && !!needsOffscreenAlphaCompositing;
  const alpha = isWhole ? 1 : fade * own;
  const before = paper.ground;
  const isInside = contains({ x: 0, y: 0, width: frame.width, height: frame.height }, at);
  if (!isInside && isClipping(view)) return undefined;
  if (isInside) {
    if (PICTURES.test(view.name)) paper.ground = undefined;
    const fill = read(backgroundColor);
    if (fill && fill.alpha * alpha > 0.99) paper.ground = fill.colour;
    else if (fill && paper.ground) paper.ground = over(paper.ground, fill.colour, fill.alpha * alpha);
  }
  let found: Found | undefined;
  if (until && view.tag === until.tag && paper.ground) {
    const ink = read(inkOf(view)) ?? { colour: [0, 0, 0], alpha: 1 };
    found = { ground: paper.ground, ink: over(paper.ground, ink.colour, ink.alpha * alpha) };
  }
  for (const child of children) {
    if (found) break;
    const place = pointIn(native, child, at, screen.geometry);
    if (place) found = paint(child, { at: place, until, screen }, paper, alpha);
  }
  if (!isWhole || !before) return found;
  const faded = (colour: Colour): Colour => over(before, colour, own * fade);
  if (paper.ground) paper.ground = faded(paper.ground);
  return found && { ground: faded(found.ground), ink: faded(found.ink) };
}

/** The colour at a point of the display, or undefined on a picture. */
export function colourAt(screen: Screen, at: Point): Colour | undefined {
  const paper: Paint = { ground: [255, 255, 255] };
  paint(screen.window, { at, screen }, paper, 1);
  return paper.ground;
}

/** https://www.w3.org/TR/WCAG22/#dfn-relative-luminance */
export function lightOf(colour: Colour): number {
  const [red, green, blue] = colour.map((part) => {
    const share = part / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  }) as Colour;
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

export const contrast = (one: number, other: number): number =>
  (Math.max(one, other) + 0.05) / (Math.min(one, other) + 0.05);

/** How well a text stands out from what is behind it, from 1 (not at all) to 21. Undefined on a picture. */
export function contrastOf(screen: Screen, text: View, at: Point): number | undefined {
  const found = paint(screen.window, { at, until: text, screen }, { ground: [255, 255, 255] }, 1);
  if (!found) return undefined;
  return contrast(lightOf(found.ink), lightOf(found.ground));
}
