import vm from 'node:vm';
import type { App } from './app.ts';
import { openWebView } from './native/webView.ts';

/** A native view as React has last drawn it. */
export type View = {
  tag: number;
  name: string;
  props: Record<string, unknown>;
  /** React's own reference to the view, which stays the same through all changes. */
  handle: object;
  children: View[];
};

type Props = View['props'] | null;
type Tell = (handle: object, event: string, body: object) => void;
type Frame = (...frame: number[]) => void;

/** The animation library recognises native objects by this, and leaves them as they are. */
const NATIVE = { REANIMATED_MAGIC_KEY: true };

const WINDOW = { x: 0, y: 0, width: 360, height: 780 };
/** Covered by the status bar at the top and the navigation buttons at the bottom. */
const INSETS = { top: 24, right: 0, bottom: 48, left: 0 };
export const METRICS = { insets: INSETS, frame: WINDOW };

/** There is no layout here: every view is as large as the screen. */
const FRAME = [0, 0, WINDOW.width, WINDOW.height] as const;

/** Stands in for React Native's renderer. It keeps the views, and sends the events that they would send. */
export class Screen {
  views: View[] = [];
  /** How often the screen has changed. */
  changes = 0;
  /**
   * Every text that was drawn, even for a moment, with the number of modules that had run by then.
   */
  readonly drawn = new Map<string, number>();
  /** The field that has the focus. */
  focused: View | undefined;
  private keystrokes = 0;
  private fresh: View[] = [];
  /** The properties that animations and gestures have changed, by view. */
  private readonly moved = new WeakMap<object, View['props']>();
  private readonly webViews = new WeakMap<object, vm.Context>();
  private tellApp: Tell = () => {};
  private readonly app: App;

  constructor(app: App) {
    this.app = app;
  }

  /** Sends an event of a view to the app. */
  tell(view: View, event: string, body: object = {}): void {
    this.tellApp(view.handle, event, { target: view.tag, ...body });
  }

  /** Sends a touch event. `across` and `along` are how far the finger has moved since it touched the view. */
  touch(view: View, event: string, across = 0, along = 0): void {
    const place = { pageX: 200 + across, pageY: 300 + along, locationX: 5, locationY: 5 };
    const touch = { ...place, identifier: 0, target: view.tag, timestamp: this.app.clock.now };
    const touches = /Start|Move/.test(event) ? [touch] : [];
    this.tell(view, event, { ...touch, touches, changedTouches: [touch], targetTouches: touches });
  }

  focus(field: View): void {
    if (this.focused?.handle === field.handle) return;
    this.blur();
    this.focused = field;
    this.tell(field, 'topFocus');
  }

  blur(): void {
    if (this.focused) this.tell(this.focused, 'topBlur');
    this.focused = undefined;
  }

  type(field: View, text: string): void {
    this.focus(field);
    this.tell(field, 'topChange', { text, eventCount: ++this.keystrokes });
  }

  /** The view and all its parents, from the inside out. */
  pathTo({ handle }: View): View[] {
    const within = (views: View[]): View[] | undefined => {
      for (const view of views) {
        const path = view.handle === handle ? [] : within(view.children);
        if (path) return [...path, view];
      }
      return undefined;
    };
    return within(this.views) ?? [];
  }

  move({ handle }: View, changes: View['props']): void {
    this.moved.set(handle, { ...this.moved.get(handle), ...changes });
    this.changes++;
  }

  /**
   * The children that are on the screen. If the view is wider than the screen, its children lie side by side, and
   * only some of them are visible.
   */
  inSight({ handle, props, children }: View): View[] {
    if (!((props.width as number) > WINDOW.width)) return children;
    const { transform } = { ...props, ...this.moved.get(handle) } as {
      transform?: { translateX?: number }[];
    };
    const place = -(transform?.[0]?.translateX ?? 0) / WINDOW.width;
    return children.filter((_, at) => Math.abs(at - place) < 1);
  }

  private moveMap(map: View, region: object): void {
    this.tell(map, 'topRegionChangeStart', { region, isGesture: false });
    this.tell(map, 'topRegionChangeComplete', { region, isGesture: false });
  }

  /** Sends the events that a view sends by itself when it appears. */
  private appear(view: View): void {
    if (view.props.onLayout) this.tell(view, 'topLayout', { layout: WINDOW });
    switch (view.name) {
      case 'RNCSafeAreaProvider':
        return this.tell(view, 'topInsetsChange', METRICS);
      case 'ModalHostView':
        return this.tell(view, 'topShow');
      case 'RNMapsMapView':
        this.tell(view, 'topMapReady');
        return this.moveMap(view, view.props.initialRegion as object);
      case 'RNCWebView':
        this.webViews.set(view.handle, openWebView(view, this.app));
        return;
      case 'AndroidTextInput':
        if (view.props.autoFocus) this.focus(view);
    }
  }

  private obey(view: View, command: string, [first]: unknown[]): void {
    switch (command) {
      case 'focus':
        return this.focus(view);
      case 'blur':
        return this.blur();
      case 'injectJavaScript':
        vm.runInContext(first as string, this.webViews.get(view.handle)!);
        return;
      case 'animateToRegion':
        return this.moveMap(view, JSON.parse(first as string) as object);
    }
  }

  /** Returns the view with new properties, and notes its text. */
  private draw(view: View, props: Props): View {
    const drawn = { ...view, props: { ...view.props, ...props } };
    const { text } = drawn.props;
    if (view.name === 'RCTRawText' && !this.drawn.has(text as string)) {
      this.drawn.set(text as string, this.app.modulesRun());
    }
    return drawn;
  }

  /** The interface through which React draws. */
  readonly manager = {
    registerEventHandler: (tell: Tell): void => {
      this.tellApp = tell;
    },
    createNode: (tag: number, name: string, _root: number, props: Props, handle: object): View => {
      const known = this.app.hasView(name) ? name : 'UnimplementedNativeView';
      const view = this.draw({ ...NATIVE, tag, name: known, props: {}, handle, children: [] }, props);
      this.fresh.push(view);
      return view;
    },
    cloneNode: (view: View): View => ({ ...view, children: [...view.children] }),
    cloneNodeWithNewChildren: (view: View): View => ({ ...view, children: [] }),
    cloneNodeWithNewProps: (view: View, props: Props): View => ({
      ...this.draw(view, props),
      children: [...view.children],
    }),
    cloneNodeWithNewChildrenAndProps: (view: View, props: Props): View => ({
      ...this.draw(view, props),
      children: [],
    }),
    createChildSet: (): View[] => [],
    appendChild: (parent: View, child: View): View => {
      if (child.name === 'RCTRawText' && !parent.name.endsWith('Text')) {
        this.app.errors.push(`"${String(child.props.text)}" stands in ${parent.name} and not in a text`);
      }
      parent.children.push(child);
      return parent;
    },
    appendChildToSet: (set: View[], child: View): void => void set.push(child),
    completeRoot: (_root: number, views: View[]): void => {
      this.views = views;
      this.changes++;
      const fresh = this.fresh.splice(0);
      if (fresh.length) this.app.soon(() => fresh.forEach((view) => this.appear(view)));
    },
    dispatchCommand: (view: View, command: string, args: unknown[]): void =>
      this.app.soon(() => this.obey(view, command, args)),
    measure: (_view: View, answer: Frame): void => answer(...FRAME, 0, 0),
    measureInWindow: (_view: View, answer: Frame): void => answer(...FRAME),
    measureLayout: (_view: View, _other: View, _fail: unknown, answer: Frame): void => answer(...FRAME),
    getBoundingClientRect: () => FRAME,
    findShadowNodeByTag_DEPRECATED: () => null,
    compareDocumentPosition: () => 0,
    findNodeAtPoint() {},
    setNativeProps() {},
    sendAccessibilityEvent() {},
    setIsJSResponder() {},
    configureNextLayoutAnimation() {},
    unstable_DefaultEventPriority: 32,
    unstable_DiscreteEventPriority: 2,
    unstable_ContinuousEventPriority: 8,
    unstable_IdleEventPriority: 268435456,
    unstable_getCurrentEventPriority: () => 32,
  };
}
