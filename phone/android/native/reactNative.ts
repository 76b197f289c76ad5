import type { App } from '../app.ts';
import { type Display, STATUS_BAR } from '../display.ts';
import type { View } from '../screen.ts';

/** One frame of an animation, in milliseconds. */
const FRAME_MS = 1000 / 60;
/** How long a spring animation lasts. */
const SPRING_MS = 500;

type Animation = { type: string; frames?: number[]; toValue?: number; iterations?: number };
type Ended = (end: { finished: boolean; value?: number }) => void;

/** The animations of the native side. Nothing moves, but each of them ends at the right time. */
function animations({ clock }: App) {
  const running = new Map<number, Ended | undefined>();
  const end = (id: number, result: Parameters<Ended>[0]): void => {
    const ended = running.get(id);
    running.delete(id);
    ended?.(result);
  };
  return {
    // Missing on purpose: with this function, the app would pass on several calls as one flat list.
    queueAndExecuteBatchedOperations: undefined,
    startAnimatingNode(id: number, _node: number, { frames, toValue, iterations }: Animation, ended?: Ended) {
      running.set(id, ended);
      const lasts = frames ? frames.length * FRAME_MS : SPRING_MS;
      if (iterations !== -1) clock.setTimeout(() => end(id, { finished: true, value: toValue }), lasts);
    },
    stopAnimation: (id: number) => end(id, { finished: false }),
  };
}

const constants = (values: object) => ({ getConstants: () => values });

/** The sizes that `Dimensions` knows. */
export function dimensionsOf({ width, height, density: scale, fontScale }: Display) {
  const size = { width, height, scale, fontScale, densityDpi: 160 * scale };
  const pixels = { ...size, width: width * scale, height: height * scale };
  return { window: size, screen: size, windowPhysicalPixels: pixels, screenPhysicalPixels: pixels };
}

/** The native modules of React Native itself. */
export const reactNative = (app: App) => {
  const { global, clock, errors, soon, device, screen } = app;
  return {
    PlatformConstants: constants({
      isTesting: false,
      reactNativeVersion: { major: 0, minor: 88, patch: 2 },
      Version: device.androidVersion,
      Release: '14',
      Model: 'Redmi Note 13',
      Brand: 'Redmi',
      Manufacturer: 'Xiaomi',
      uiMode: 'normal',
    }),
    DeviceInfo: constants({
      Dimensions: dimensionsOf(device.display),
      isEdgeToEdge: true,
    }),
    SourceCode: constants({ scriptURL: 'assets://index.android.bundle' }),
    I18nManager: constants({ isRTL: false, localeIdentifier: 'en_IN' }),
    StatusBarManager: {
      ...constants({ HEIGHT: STATUS_BAR }),
      setStyle: (style: string) => void (screen.statusBar = style),
    },
    AppState: {
      ...constants({ initialAppState: 'active' }),
      getCurrentAppState: (answer: (state: object) => void) => answer({ app_state: 'active' }),
    },
    Appearance: { getColorScheme: () => 'light' },
    ToastAndroid: constants({ SHORT: 0, LONG: 1, TOP: 0, BOTTOM: 1, CENTER: 2 }),
    NativeDOMCxx: {
      ...screen.measuring,
      isConnected: (view: View) => screen.layout.has(view),
      // The app asks for a view's parents, because they see its touches first.
      getParentNode: (view: View) => screen.pathTo(view)[1]?.handle,
    },
    NativeMicrotasksCxx: { queueMicrotask },
    NativeIdleCallbacksCxx: {
      requestIdleCallback: (act: (deadline: object) => void) =>
        soon(() => act({ didTimeout: false, timeRemaining: () => 50 })),
      cancelIdleCallback: clock.clearTimeout,
    },
    NativePerformanceCxx: { now: global.nativePerformanceNow, timeOrigin: () => 0 },
    NativeAnimatedModule: animations(app),
    ExceptionsManager: {
      reportException: ({ isFatal, extraData }: { isFatal: boolean; extraData: { rawStack: string } }) =>
        void errors.push(`${isFatal ? 'The app closed: ' : ''}${extraData.rawStack}`),
    },
  };
};
