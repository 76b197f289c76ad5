import type { App } from './app.ts';
import type { Global } from './engine.ts';
import type { View } from './screen.ts';

/** In dots: so far a finger goes before a list or a row takes it. */
const SLOP = 8;
const STEPS = 15;
const STEP_MS = 1000 / 60;

/** As the gesture library counts them. */
const [BEGAN, ACTIVE, END] = [2, 4, 5];

/** Each of the library's views names the module that it belongs to, and closes the app without one. */
export const MODULE_ID = 7;

type Settings = { enabled?: boolean; activeOffsetXEnd?: number; failOffsetYEnd?: number };
type Gesture = { tag: number; type: string; settings: Settings };

/** The gestures that the app has described to the phone. */
export class Gestures {
  private readonly known = new Map<number, Gesture>();

  readonly of = ({ props }: View): Gesture[] =>
    ((props.handlerTags as number[] | undefined) ?? []).map((tag) => this.known.get(tag)!);

  readonly modules = (global: Global) => ({
    RNGestureHandlerModule: {
      // Known to the script from the moment in which it opens the module.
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

export type Pull = {
  /** How far, in dots: to the right and down. */
  across?: number;
  along?: number;
  /** The script hears of it only once all is over. */
  busy?: boolean;
};

/** Who has taken the finger: a list, a row that moves sideways, the pages, or nobody. */
export type Taker = 'list' | 'row' | 'pages' | 'nobody';

/** They keep a finger from its first touch on. */
const KEEPERS = ['RNMapsMapView', 'AndroidTextInput'];

const isPulled = ({ name, props }: View, across: number): boolean =>
  name === 'AndroidHorizontalScrollView' && props.scrollEnabled !== false && Math.abs(across) > SLOP;

/** Pulls at a view with a quick finger. Whoever takes it takes it from all others, and from the script. */
export async function pull(
  app: App,
  view: View,
  { across = 0, along = 0, busy = false }: Pull,
): Promise<Taker> {
  const { screen, gestures, uiThread, clock } = app;
  const path = screen.pathTo(view);
  const asked = path.flatMap((detector, at) =>
    gestures.of(detector).map((gesture) => ({ ...gesture, detector, inside: path[at - 1] })),
  );
  const pan = asked.find(({ type }) => type === 'PanGestureHandler');
  let mayPage = pan?.settings.enabled !== false && !path.some(({ name }) => KEEPERS.includes(name));

  /** Android asks in this order: the gestures, from the inside out; then lists and rows, from the outside in. */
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

  const unheard: (() => void)[] = [];
  const tell = (event: string, x: number, y: number): void => {
    const hear = (): void => screen.touch(view, event, x, y);
    if (!busy) hear();
    // Of the moves that wait, only the last is kept.
    else if (event === 'topTouchMove') unheard[1] = hear;
    else unheard.push(hear);
  };
  const tellPages = (state: number, oldState: number | undefined, translationX: number): void => {
    const velocityX = (across * 1000) / (STEPS * STEP_MS);
    const news = { handlerTag: pan!.tag, state, oldState, handlerData: { translationX, velocityX } };
    uiThread.tell(pan!.detector.tag, `onGestureHandlerReanimated${oldState ? 'StateChange' : 'Event'}`, news);
  };

  let taker: Taker = 'nobody';
  let start = 0;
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
    } else if (taker === 'pages') tellPages(ACTIVE, undefined, x - start);
  }
  if (taker === 'pages') tellPages(END, ACTIVE, across - start);
  if (taker === 'nobody') tell('topTouchEnd', across, along);
  unheard.forEach((hear) => hear());
  return taker;
}
