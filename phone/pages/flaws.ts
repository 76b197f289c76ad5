import { colourAt, contrast, contrastOf, lightOf } from './colours.ts';
import { contains, intersection, type Rect, STATUS_BAR } from '../android/display.ts';
import { textLayoutOf } from '../android/layout.ts';
import { alphaOf } from '../android/nativeViews.ts';
import { isControl, isDisabledControl, isText, nameOf, textOf, viewsInFront } from '../reading.ts';
import type { Screen, View } from '../android/screen.ts';
import { aimAt, isEmpty, middleOf, missOf, seenPart, viewsAt } from '../sight.ts';

/** Parts of a pixel, and the room around letters. */
const TOLERANCE = 2;

/** The height of a line of text. */
const LINE = 16;

/** The least width and height of a button, in dp, that can be hit. */
const STRIP = 8;

/** Disabled buttons have about 2. White text on white has 1. */
export const LEAST_CONTRAST = 1.7;

/** An amount, or a rate such as "₹980/kg". */
const AMOUNT = /^[·\s]*[+−-]?₹[\d,. ]+(\/\p{L}+)?$/u;
/** A word, or an amount. Names of two letters may be broken, and so may long numbers and technical names with a "_". */
const WORD = /₹[\d,.]+|\p{L}{3,}/u;

/** Where the letters of a text are, without the empty room beside them. */
function lettersOf(screen: Screen, view: View): Rect {
  const place = screen.placeIn(undefined, view);
  const layout = textLayoutOf(view, place.width + 0.5, screen.device.display);
  const width = Math.min(place.width, layout.width);
  const free = place.width - width;
  const align = String(view.props.textAlign);
  const left = align === 'right' ? free : align === 'center' ? free / 2 : 0;
  return { x: place.x + left, y: place.y, width, height: Math.min(place.height, layout.height) };
}

const isPicture = ({ name }: View): boolean => /Image|SVGSvg/.test(name);

/** What lies over a text: a box, a picture or another text. */
function coverOf(screen: Screen, text: View, letters: Rect): View | undefined {
  for (const across of [0.1, 0.5, 0.9]) {
    const point = { x: letters.x + letters.width * across, y: letters.y + letters.height / 2 };
    for (const one of viewsAt(screen.window, point, screen)) {
      const isRelated = [one, text].some((view, nth, both) =>
        screen.pathTo(view).some(({ tag }) => tag === both[1 - nth]!.tag),
      );
      if (isRelated) break;
      // A heading that stays in place covers the same heading in the list.
      if (textOf(one) === textOf(text)) break;
      if (alphaOf(one.props.backgroundColor) > 0.5 || isPicture(one) || (isText(one) && textOf(one)))
        return one;
    }
  }
  return undefined;
}

/** Why a text cannot be read where it is now. */
function hidingOf(screen: Screen, view: View): string | undefined {
  const letters = lettersOf(screen, view);
  const part = intersection(letters, seenPart(screen, view));
  const isInRow = screen.parentsOf(view).some(({ name }) => name === 'AndroidHorizontalScrollView');
  if (!isInRow && part.width < letters.width - TOLERANCE) return 'is cut off';
  if (part.height < Math.min(letters.height, LINE) - TOLERANCE) return 'is cut off';
  const cover = coverOf(screen, view, part);
  return cover ? `is covered by "${nameOf(cover).slice(0, 40) || cover.name}"` : undefined;
}

/** Looks at a view wherever a list can bring it, because something may float over the list. */
function atBest(screen: Screen, view: View, look: () => string | undefined): string | undefined {
  let flaw: string | undefined;
  for (const above of [0, -0.35, 0.35]) {
    flaw = screen.scrolling.whileShowing(view, look, above);
    if (!flaw) return undefined;
  }
  return flaw;
}

/** What is wrong with a text, as a person would say it. */
function* flawsOfText(screen: Screen, view: View): Generator<string> {
  const text = textOf(view);
  const place = screen.placeIn(undefined, view);
  const layout = textLayoutOf(view, place.width + 0.5, screen.device.display);
  if (isEmpty(place)) yield `no room for "${text}"`;
  else if (layout.height > place.height + TOLERANCE) yield `"${text}" is cut off below`;
  if (layout.brokenWord && WORD.test(layout.brokenWord) && !layout.brokenWord.includes('_'))
    yield `"${layout.brokenWord}" is broken over two lines`;
  const contrast = contrastOf(screen, view, middleOf(seenPart(screen, view)));
  if (contrast && contrast < LEAST_CONTRAST) yield `"${text}" can hardly be read on its background`;
  if (layout.isCut && AMOUNT.test(text)) yield `"${text}" is shown in part`;
  // A name without `flexShrink` pushes the amount out of its row, and Android draws it over whatever is there.
  const [row] = screen.parentsOf(view);
  if (
    row &&
    AMOUNT.test(text) &&
    !contains(screen.placeIn(undefined, row), middleOf(lettersOf(screen, view)))
  )
    yield `"${text}" lies beside its row`;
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

/** Says so if a toast keeps taps from what it covers. It leaves by itself, and people do not wait for that. */
export function deafToast(screen: Screen): string | undefined {
  const toast = viewsInFront(screen).find(
    ({ props }) => props.accessibilityRole === 'alert' && props.position === 'absolute',
  );
  const target = toast && screen.targetAt(middleOf(seenPart(screen, toast)));
  const isTaken = target && screen.pathTo(target).some(({ tag }) => tag === toast.tag);
  return isTaken ? `"${nameOf(toast)}" takes the taps for what it covers` : undefined;
}

/** Whether the clock and the symbols beside it stand out from the page under them. */
function isStatusBarSeen(screen: Screen): boolean {
  const { width } = screen.device.display;
  const ink = screen.statusBar === 'light-content' ? 1 : 0;
  const places = [0.1, 0.9].map((share) => colourAt(screen, { x: width * share, y: STATUS_BAR / 2 }));
  return places.every((ground) => !ground || contrast(ink, lightOf(ground)) > LEAST_CONTRAST);
}

/** Says so if only a narrow strip of a button can be seen. */
function sliverOf(screen: Screen, view: View): string | undefined {
  const place = screen.placeIn(undefined, view);
  const part = seenPart(screen, view);
  const isWhole = (['width', 'height'] as const).every(
    (side) => part[side] >= Math.min(place[side] - TOLERANCE, STRIP),
  );
  return isWhole ? undefined : `only an edge of "${nameOf(view)}" can be seen`;
}

/** What a person cannot read or reach in the window in front. */
export function flawsOf(screen: Screen): string[] {
  const views = viewsInFront(screen);
  const flaws = views.filter(isControl).map((view) =>
    atBest(screen, view, () => {
      const point = aimAt(screen, view);
      return typeof point === 'string' ? point : (missOf(screen, view, point) ?? sliverOf(screen, view));
    }),
  );
  for (const view of views)
    if (isPicture(view) && isEmpty(screen.placeIn(undefined, view))) flaws.push('a picture has no size');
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
    // The names on a map lie over each other.
    if (found.length || screen.parentsOf(view).some(({ name }) => name.includes('Map'))) continue;
    const hiding = atBest(screen, view, () => hidingOf(screen, view));
    if (hiding) flaws.push(`"${textOf(view)}" ${hiding}`);
  }
  if (!isStatusBarSeen(screen)) flaws.push('the clock can hardly be seen');
  return [...new Set(flaws.filter((flaw) => flaw !== undefined))];
}
