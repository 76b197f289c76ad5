import type { App } from './app.ts';
import type { Point } from './display.ts';
import type { Global } from './engine.ts';
import { isScroller } from './nativeViews.ts';
import type { View } from './screen.ts';

/** How far a finger moves, in dp, before a list or row takes it over. */
const SLOP = 8;
const STEPS = 15;
const STEP_MS = 1000 / 60;

/** The states of a gesture, as the gesture library numbers them. */
const [BEGAN, ACTIVE, END] = [2, 4, 5];

/** Every view of the gesture library has to name the module that it belongs to, or the app closes. */
export const MODULE_ID = 7;

type Settings = { enabled?: boolean; activeOffsetXEnd?: number; failOffsetYEnd?: number };
type Gesture = { tag: number; type: string; settings: Settings };

/** The gestures that the app has registered. */
export class Gestures {
  private readonly known = new Map<number, Gesture>();

  readonly of = ({ props }: View): Gesture[] =>
    ((props.handlerTags as number[] | undefined) ?? []).map((tag) => this.known.get(tag)!);

  readonly modules = (global: Global) => ({
    RNGestureHandlerModule: {
      // The script gets the id as soon as it opens the module.
      get flushOperations() {
        Object.assign(global, { _RNGH_MODULE_ID: MODULE_ID });
        return () => {};
      },
      createGestureHandler: (type: string, tag: number, settings: Settings) =>
        void this.known.set(tag, { tag, type, settings }),
      setGestureHandlerConfig: (tag: number, settings: Settings) =>
        void (this.known.get(tag)!.settings = settings),
      dropGestureHandler: (tag: number) => void this.known.delete(tag),
      installUIRuntimeBindings: () => true,
    },
  });
}

export type FingerMove = {
  /** How far the finger moves to the right (`across`) and down (`along`), in dp. */
  across?: number;
  along?: number;
  /** Whether the script is busy, so that it gets all touches only at the end. */
  busy?: boolean;
};

/** What takes over the finger: a list, a row that scrolls sideways, the pages, or nobody. */
export type Taker = 'list' | 'row' | 'pages' | 'nobody';

/** Views that take over a finger as soon as it touches them. */
const KEEPERS = ['RNMapsMapView', 'AndroidTextInput'];

const isPulled = ({ name, props }: View, across: number): boolean =>
  name === 'AndroidHorizontalScrollView' && props.scrollEnabled !== false && Math.abs(across) > SLOP;

/** Sends a touch to the script. `at` is where the finger is on the display. */
function tellTouch({ screen, clock }: App, view: View, event: string, at: Point): void {
  const { x, y } = screen.placeIn(undefined, view);
  const place = { pageX: at.x, pageY: at.y, locationX: at.x - x, locationY: at.y - y };
  const touch = { ...place, identifier: 0, target: view.tag, timestamp: clock.now };
  const touches = /Start|Move/.test(event) ? [touch] : [];
  screen.tell(view, event, { ...touch, touches, changedTouches: [touch], targetTouches: touches });
}

/** How long a finger stays on the display when it taps. */
const TAP_MS = 80;

/** Touches a point of the display and moves away, so that nothing is pressed. Returns the view that a tap would press. */
export function feel(app: App, point: Point): View | undefined {
  const { screen } = app;
  const view = screen.targetAt(point);
  if (!view) return undefined;
  tellTouch(app, view, 'topTouchStart', point);
  const { touched } = screen;
  tellTouch(app, view, 'topTouchCancel', point);
  return touched;
}

/** Taps on a point of the display. Returns the view that the script takes the tap for. */
export async function tapAt(app: App, point: Point): Promise<View | undefined> {
  const { screen, clock } = app;
  const view = screen.targetAt(point);
  if (!view) return undefined;
  tellTouch(app, view, 'topTouchStart', point);
  const { touched } = screen;
  await clock.tickAsync(TAP_MS);
  tellTouch(app, view, 'topTouchEnd', point);
  const [latest] = screen.pathTo(view) as [View];
  if (view.name === 'AndroidTextInput') screen.fields.tapped(latest, screen.letterAt(latest, point));
  if (view.name === 'AndroidSwitch') screen.tell(latest, 'topChange', { value: !latest.props.value });
  return touched;
}

/**
 * Moves a finger quickly, beginning at a point of the display. Returns what takes over the finger: from then on, neither the other
 * views nor the script get its touches.
 */
export async function moveFinger(
  app: App,
  from: Point,
  { across = 0, along = 0, busy = false }: FingerMove,
): Promise<Taker> {
  const { screen, gestures, uiThread, clock } = app;
  const view = screen.targetAt(from);
  if (!view) return 'nobody';
  // A modal is a window of its own, so what lies behind it does not move.
  const path = [view, ...screen.parentsOf(view)];
  const asked = path.flatMap((detector, at) =>
    gestures.of(detector).map((gesture) => ({ ...gesture, detector, inside: path[at - 1] })),
  );
  const pan = asked.find(({ type }) => type === 'PanGestureHandler');
  let mayPage = pan?.settings.enabled !== false && !path.some(({ name }) => KEEPERS.includes(name));

  /**
   * Android asks the gestures first, from the innermost view outwards, and then lists and rows, from
   * the outermost view inwards.
   */
  const takes = (x: number, y: number): Taker => {
    for (const { type, settings, inside } of asked) {
      if (type === 'NativeViewGestureHandler' && inside && isPulled(inside, x)) return 'row';
      if (type !== 'PanGestureHandler' || !mayPage) continue;
      if (Math.abs(y) > settings.failOffsetYEnd!) mayPage = false;
      else if (Math.abs(x) > settings.activeOffsetXEnd!) return 'pages';
    }
    if (Math.abs(y) > SLOP && path.some(({ name }) => name === 'RCTScrollView')) return 'list';
    return path.some((row) => isPulled(row, x)) ? 'row' : 'nobody';
  };
  /** What scrolls: the outermost list or row that can. */
  const scrolls = (): View | undefined =>
    path.filter(isScroller).findLast((one) => {
      const { x, y } = screen.scrolling.rangeOf(one);
      return one.props.scrollEnabled !== false && (taker === 'list' ? y : taker === 'row' ? x : 0) > 0;
    });

  const unheard: (() => void)[] = [];
  const tell = (event: string, x: number, y: number): void => {
    const hear = (): void => tellTouch(app, view, event, { x: from.x + x, y: from.y + y });
    if (!busy) hear();
    // Of the moves that are waiting, only the last one is kept.
    else if (event === 'topTouchMove') unheard[1] = hear;
    else unheard.push(hear);
  };
  const tellPages = (state: number, oldState: number | undefined, translationX: number): void => {
    const velocityX = (across * 1000) / (STEPS * STEP_MS);
    const news = { handlerTag: pan!.tag, state, oldState, handlerData: { translationX, velocityX } };
    uiThread.tell(pan!.detector.tag, `onGestureHandlerReanimated${oldState ? 'StateChange' : 'Event'}`, news);
  };

  let taker: Taker = 'nobody';
  let scroller: View | undefined;
  let start = 0;
  let [lastX, lastY] = [0, 0];
  tell('topTouchStart', 0, 0);
  for (let step = 1; step <= STEPS; step++) {
    const [x, y] = [(across * step) / STEPS, (along * step) / STEPS];
    if (!busy) await clock.tickAsync(STEP_MS);
    if (taker === 'nobody') {
      tell('topTouchMove', x, y);
      taker = takes(x, y);
      if (taker === 'nobody') continue;
      tell('topTouchCancel', 0, 0);
      start = x;
      if (taker === 'pages') tellPages(ACTIVE, BEGAN, 0);
      scroller = scrolls();
      if (scroller) screen.scrolling.tell(scroller, 'topScrollBeginDrag');
    } else if (taker === 'pages') tellPages(ACTIVE, undefined, x - start);
    if (scroller) {
      const offset = screen.scrolling.offsetOf(scroller);
      const way = screen.isInverted(scroller) ? -1 : 1;
      screen.scrolling.scrollTo(scroller, { x: offset.x - (x - lastX), y: offset.y - way * (y - lastY) });
    }
    [lastX, lastY] = [x, y];
  }
  if (scroller) screen.scrolling.tell(scroller, 'topScrollEndDrag');
  if (taker === 'pages') tellPages(END, ACTIVE, across - start);
  if (taker === 'nobody') tell('topTouchEnd', across, along);
  unheard.forEach((hear) => hear());
  return taker;
}
