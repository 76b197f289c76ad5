import { colourAt, contrast, contrastOf, lightOf } from './colours.ts';
import { intersection, type Rect } from '../display.ts';
import { textLayoutOf } from '../layout.ts';
import { alphaOf, isClipping, isScroller } from '../nativeViews.ts';
import { isControl, isDisabledControl, isText, nameOf, textOf, viewsInFront } from '../reading.ts';
import type { Screen, View } from '../screen.ts';
import { aimAt, isEmpty, middleOf, missOf, seenPart, viewsAt } from '../sight.ts';

/** Parts of a pixel, and the room around letters. */
const TOLERANCE = 2;

/** Disabled buttons have about 2. White text on white has 1. */
const LEAST_CONTRAST = 1.7;

/** An amount, or a rate such as "₹980/kg". */
const AMOUNT = /^[·\s]*[+−-]?₹[\d,. ]+(\/\p{L}+)?$/u;
/** A word, or an amount. Names of two letters may be broken, and so may long numbers and technical names with a "_". */
const WORD = /₹[\d,.]+|\p{L}{3,}/u;

/** The box that cuts something off, if it does not scroll. */
function cutBy(screen: Screen, view: View, place: Rect): boolean {
  const { width } = screen.device.display;
  let scrolls = false;
  for (const box of screen.parentsOf(view)) {
    if (isScroller(box)) scrolls = true;
    if (scrolls || !isClipping(box)) continue;
    const part = intersection(place, screen.placeIn(undefined, box));
    if (part.width < place.width - TOLERANCE || part.height < place.height - TOLERANCE) return true;
  }
  return !scrolls && (place.x < -TOLERANCE || place.x + place.width > width + TOLERANCE);
}

/** What is wrong with a text, as a person would say it. */
function* flawsOfText(screen: Screen, view: View): Generator<string> {
  const text = textOf(view);
  const place = screen.placeIn(undefined, view);
  const layout = textLayoutOf(view, place.width + 0.5, screen.device.display);
  if (isEmpty(place)) yield `no room for "${text}"`;
  else if (layout.height > place.height + TOLERANCE) yield `"${text}" is cut off below`;
  else if (cutBy(screen, view, place)) yield `"${text}" is cut off`;
  if (layout.brokenWord && WORD.test(layout.brokenWord) && !layout.brokenWord.includes('_'))
    yield `"${layout.brokenWord}" is broken over two lines`;
  const contrast = contrastOf(screen, view, middleOf(seenPart(screen, view)));
  if (contrast && contrast < LEAST_CONTRAST) yield `"${text}" can hardly be read on its background`;
  if (layout.isCut && AMOUNT.test(text)) yield `"${text}" is shown in part`;
}

/** The button or card on which a text lies without being a part of it, if the text keeps the taps away from it. */
function deafCard(screen: Screen, text: View): View | undefined {
  const part = seenPart(screen, text);
  const point = middleOf(part);
  // Only the text itself is in the way, and nothing around it does anything.
  if (screen.targetAt(point)?.tag !== text.tag || screen.parentsOf(text).some(isControl)) return undefined;
  const behind = viewsAt(screen.window, point, screen).filter(({ tag }) => tag !== text.tag);
  const card = behind.find((view) => isControl(view) || alphaOf(view.props.backgroundColor) > 0);
  return card && screen.pathTo(card).find(isControl);
}

/** The button or card that a tap on a disabled button presses in its place. */
function pressedInstead(screen: Screen, disabled: View): View | undefined {
  const part = seenPart(screen, disabled);
  const target = isEmpty(part) ? undefined : screen.targetAt(middleOf(part));
  return target && screen.pathTo(target).find(isControl);
}

/** Whether the clock and the symbols beside it stand out from the page under them. */
function isStatusBarSeen(screen: Screen): boolean {
  const { width, cutout } = screen.device.display;
  const ink = screen.statusBar === 'light-content' ? 1 : 0;
  const places = [0.1, 0.9].map((share) => colourAt(screen, { x: width * share, y: cutout.top / 2 }));
  return places.every((ground) => !ground || contrast(ink, lightOf(ground)) > LEAST_CONTRAST);
}

/** What a person cannot read or reach in the window in front. */
export function flawsOf(screen: Screen): string[] {
  const views = viewsInFront(screen);
  const flaws = views.filter(isControl).map((view) =>
    screen.scrolling.whileShowing(view, () => {
      const point = aimAt(screen, view);
      return typeof point === 'string' ? point : missOf(screen, view, point);
    }),
  );
  for (const view of views.filter(isDisabledControl)) {
    const other = screen.scrolling.whileShowing(view, () => pressedInstead(screen, view));
    if (other) flaws.push(`a tap on the disabled "${nameOf(view)}" presses "${nameOf(other)}"`);
  }
  for (const view of views) {
    if (!isText(view) || !textOf(view)) continue;
    const found = screen.scrolling.whileShowing(view, () => {
      const card = deafCard(screen, view);
      const lost = card ? [`a tap on "${textOf(view)}" does not reach "${nameOf(card)}"`] : [];
      return [...flawsOfText(screen, view), ...lost];
    });
    flaws.push(...found);
  }
  if (!isStatusBarSeen(screen)) flaws.push('the clock can hardly be seen');
  return [...new Set(flaws.filter((flaw) => flaw !== undefined))];
}
