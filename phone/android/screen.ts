import vm from 'node:vm';
import type { App, Device } from './app.ts';
import { Attachment } from './attachment.ts';
import { BUTTONS, type Display, type Point, type Rect, STATUS_BAR } from './display.ts';
import { Layout } from './layout.ts';
import { openWebView } from './native/webView.ts';
import {
  type Geometry,
  isScroller,
  type NativeView,
  nativeViewsIn,
  placeInParent,
  touchTarget,
  transformOf,
} from './nativeViews.ts';
import { Scrolling } from './scrolling.ts';
import { TextFields } from './textFields.ts';
import { runsOf, widthOf } from './textLayout.ts';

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

/** What the system tells the app about the display. */
export const metricsOf = ({ width, height }: Display): object => ({
  insets: { top: STATUS_BAR, right: 0, bottom: BUTTONS, left: 0 },
  frame: { x: 0, y: 0, width, height },
});

/** Stands in for React Native's renderer. It keeps the views, lays them out, and sends the events that they would send. */
export class Screen {
  views: View[] = [];
  /** How often the screen has changed. */
  changes = 0;
  /**
   * Every text that was drawn, even for a moment, with the number of modules that had run by then.
   */
  readonly drawn = new Map<string, number>();
  /** `dark-content` or `light-content`: the colour of the clock and the symbols beside it. */
  statusBar = 'dark-content';
  /** The view that reacts if the finger leaves the display now. */
  touched: View | undefined;
  readonly layout: Layout;
  readonly fields: TextFields;
  readonly scrolling: Scrolling;
  private readonly attachment = new Attachment(this);
  /** The modals that are mounted, and whether Android shows them. */
  private readonly modals = new Map<number, { view: View; isOpen: boolean; openedAs: number }>();
  private opened = 0;
  /** The properties that animations and gestures have changed, by view. */
  private readonly animated = new WeakMap<object, View['props']>();
  private readonly webViews = new WeakMap<object, vm.Context>();
  /** The window as it was after this many changes. */
  private known: { changes: number; window: NativeView } | undefined;
  private tellApp: Tell = () => {};
  private readonly app: App;

  constructor(app: App) {
    this.app = app;
    this.layout = new Layout(app.device.display);
    this.scrolling = new Scrolling(app);
    this.fields = new TextFields(app, () => this.modal?.tag ?? 0);
  }

  /** Sends an event of a view to the app. */
  tell(view: View, event: string, body: object = {}): void {
    this.tellApp(view.handle, event, { target: view.tag, ...body });
  }

  get device(): Device {
    return this.app.device;
  }

  /** The modal that lies over everything else. */
  get modal(): View | undefined {
    const open = [...this.modals.values()].filter(({ isOpen }) => isOpen);
    // The modal that was opened last is on top.
    const top = open.toSorted((one, other) => one.openedAs - other.openedAs).at(-1);
    return top && this.pathTo(top.view)[0];
  }

  /** The tag of the modal that contains a view; 0 for the app's own window. */
  windowOf(view: View): number {
    return this.layout.pathTo(view).find(({ name }) => name === 'ModalHostView')?.tag ?? 0;
  }

  readonly geometry: Geometry = {
    frameOf: (view) => this.layout.frameOf(view),
    scrolledTo: (view) => this.scrolling.offsetOf(view),
    propsOf: (view) => ({ ...view.props, ...this.animated.get(view.handle) }),
  };

  /** The native views of the window in front. */
  get window(): NativeView {
    if (this.known?.changes !== this.changes)
      this.known = { changes: this.changes, window: this.readWindow() };
    return this.known.window;
  }

  private readWindow(): NativeView {
    const view = this.modal ?? { tag: 0, name: 'RootView', props: {}, handle: {}, children: this.views };
    const { width, height } = this.app.device.display;
    const frame = { x: 0, y: 0, width, height };
    return { view, frame, reach: frame, children: nativeViewsIn(view, this.geometry) };
  }

  /** What lies over the app at a point of the display. */
  coverAt({ y }: Point): string | undefined {
    const { height } = this.app.device.display;
    if (y >= height - this.fields.keyboardHeight) return 'the keyboard';
    if (y >= height - BUTTONS) return 'the navigation buttons';
    return y < STATUS_BAR ? 'the status bar' : undefined;
  }

  /** The view that gets a touch at a point of the display. */
  targetAt(point: Point): View | undefined {
    if (this.coverAt(point)) return undefined;
    const target = touchTarget(this.window, point, this.geometry);
    return target?.tag ? target : undefined;
  }

  /** The letter of a text field at a point of the display. */
  letterAt(field: View, { x }: Point): number {
    const { density } = this.app.device.display;
    const text = this.fields.of(field)?.text ?? '';
    const place = this.placeIn(undefined, field);
    const [run] = runsOf(field, this.app.device.display);
    const widths = Array.from(text, (_, at) => widthOf(text.slice(0, at + 1), run!) / density);
    const room = place.width - (widths.at(-1) ?? 0);
    const align = String(field.props.textAlign);
    const start = align === 'center' ? room / 2 : align === 'right' ? room : 0;
    const next = widths.findIndex((end) => place.x + start + end > x);
    return next < 0 ? text.length : next;
  }

  /** The view and all its parents, from the inside out. */
  pathTo = (view: View): View[] => this.layout.pathTo(view);

  /** The parents of a view in its own window, from the inside out. */
  parentsOf(view: View): View[] {
    const parents = this.pathTo(view).slice(1);
    const modal = parents.findIndex(({ name }) => name === 'ModalHostView');
    return modal < 0 ? parents : parents.slice(0, modal);
  }

  animate({ handle }: View, changes: View['props']): void {
    this.animated.set(handle, { ...this.animated.get(handle), ...changes });
    this.changes++;
  }

  /** The place of a view in one of its parents as that is seen now, or in its window. */
  placeIn(container: View | undefined, view: View): Rect {
    const { width, height } = this.layout.frameOf(view);
    let place = { x: 0, y: 0, width, height };
    for (const one of this.pathTo(view)) {
      if (one.tag !== view.tag) {
        const scrolled = this.scrolling.offsetOf(one);
        place = { ...place, x: place.x - scrolled.x, y: place.y - scrolled.y };
      }
      // What a modal contains is in its own window, but the modal itself has a place in the list that it is in.
      const isOutermost = one.name === 'ModalHostView' && !(container && one.tag === view.tag);
      if (one.tag === container?.tag || isOutermost) break;
      place = placeInParent(place, this.layout.frameOf(one), transformOf(this.geometry.propsOf(one)));
    }
    return place;
  }

  /** Whether the list, or a view around it, is upside down. */
  isInverted(list: View): boolean {
    const turns = [list, ...this.parentsOf(list)].filter((one) => transformOf(one.props).scaleY < 0);
    return turns.length % 2 === 1;
  }

  /** Scrolls all lists around a view just as far as needed to show it. */
  scrollIntoView(view: View): void {
    for (const list of this.parentsOf(view))
      if (isScroller(list)) this.scrolling.show(list, this.placeIn(list, view));
  }

  /** The lists around a view that have not been scrolled away from it (ScrollView, `isWithinDeltaOfScreen`). */
  private listsShowing(view: View): View[] {
    return this.parentsOf(view).filter((list) => {
      const { y, height } = this.placeIn(list, view);
      return isScroller(list) && y + height >= 0 && y <= this.layout.frameOf(list).height;
    });
  }

  private openModal(view: View): void {
    this.modals.set(view.tag, { view, isOpen: true, openedAs: ++this.opened });
  }

  /**
   * A modal that Android has closed comes back when its properties change. With another animation it gets a new window, which
   * lies over all others and has no keyboard (ReactModalHostView.kt, `showOrUpdate`).
   */
  private updateModal(view: View): void {
    const modal = this.modals.get(view.tag);
    if (modal?.isOpen && modal.view.props.animationType === view.props.animationType) modal.view = view;
    else {
      this.openModal(view);
      this.fields.windowOpened(view.tag);
    }
  }

  /** Lays out everything, after React has drawn or the tablet was turned. */
  layOut(): void {
    this.changes++;
    const { focused } = this.fields;
    const showing = focused ? this.listsShowing(focused.view) : [];
    const { fresh, drawn, changed, gone } = this.layout.update(this.views, this.app.device.display);
    for (const view of gone) this.disappear(view);
    // New views are added before others change (FabricMountingManager.cpp).
    for (const view of fresh) if (view.name === 'ModalHostView') this.openModal(view);
    for (const view of drawn) {
      if (view.name === 'ModalHostView') this.updateModal(view);
      if (view.name === 'AndroidTextInput') this.fields.updated(view);
    }
    const isFresh = new Set(fresh);
    for (const view of changed) {
      for (const list of this.pathTo(view).slice(0, 2)) if (isScroller(list)) this.scrolling.laidOut(list);
      if (view.name === 'AndroidTextInput') this.fields.laidOut(view);
      if (view.props.onLayout && !isFresh.has(view)) this.app.soon(() => this.tellLayout(view));
    }
    // ScrollView, `onSizeChanged`: a field with the focus that is in sight stays there when the keyboard takes its room.
    if (focused && focused === this.fields.focused)
      for (const list of showing)
        if (changed.some(({ tag }) => tag === list.tag))
          this.scrolling.show(list, this.placeIn(list, focused.view));
    if (fresh.length) this.app.soon(() => fresh.forEach((view) => this.appear(view)));
    this.checkWindow();
  }

  /** The tablet was turned. */
  turned(): void {
    this.layOut();
    this.fields.turned();
    const all = (views: View[]): View[] => views.flatMap((view) => [view, ...all(view.children)]);
    for (const view of all(this.views)) if (view.name === 'RNCSafeAreaProvider') this.tellInsets(view);
  }

  close = (): void => this.layout.close();

  /** Opens the modals that Android has closed, when the app comes back to the front (ReactModalHostView.kt, `onHostResume`). */
  reopenModals(): void {
    for (const { view, isOpen } of this.modals.values()) if (!isOpen) this.openModal(view);
    this.changes++;
    this.checkWindow();
  }

  /** Whether a list has taken the view out of the window, because it cannot be seen. */
  isClipped = (view: View): boolean => this.attachment.isClipped(view);

  /** Closes what Android closes because its views have left the window. */
  checkWindow(): void {
    for (const modal of this.modals.values())
      if (this.attachment.hasLeft(modal.view) || this.attachment.isClipped(modal.view)) modal.isOpen = false;
    const { focused } = this.fields;
    if (focused && this.attachment.hasLeft(focused.view)) this.fields.blur(focused.view);
  }

  private disappear(view: View): void {
    this.attachment.forget(view);
    this.modals.delete(view.tag);
    if (view.name === 'AndroidTextInput') this.fields.disappeared(view);
  }

  private tellLayout(view: View): void {
    if (view.props.onLayout) this.tell(view, 'topLayout', { layout: this.layout.frameOf(view) });
  }

  private boundsOf(view: View): [number, number, number, number] {
    const { x, y, width, height } = this.placeIn(undefined, view);
    return [x, y, width, height];
  }

  private moveMap(map: View, region: object): void {
    this.tell(map, 'topRegionChangeStart', { region, isGesture: false });
    this.tell(map, 'topRegionChangeComplete', { region, isGesture: false });
  }

  /** Sends the events that a view sends by itself when it appears. */
  private appear(view: View): void {
    if (!this.layout.has(view)) return;
    this.tellLayout(view);
    switch (view.name) {
      case 'RNCSafeAreaProvider':
        return this.tellInsets(view);
      case 'ModalHostView':
        this.fields.windowOpened(view.tag);
        return this.tell(view, 'topShow');
      case 'RNMapsMapView':
        this.tell(view, 'topMapReady');
        return this.moveMap(view, view.props.initialRegion as object);
      case 'RNCWebView':
        this.webViews.set(view.handle, openWebView(view, this.app));
        return;
      case 'AndroidTextInput':
        this.fields.appeared(view);
    }
  }

  private tellInsets(provider: View): void {
    this.tell(provider, 'topInsetsChange', metricsOf(this.app.device.display));
  }

  private obey(of: View, command: string, args: unknown[]): void {
    const [view] = this.pathTo(of) as [View];
    if (isScroller(view)) return this.scrolling.obey(view, command, args);
    if (view.name === 'AndroidTextInput') return this.fields.obey(view, command, args);
    switch (command) {
      case 'injectJavaScript':
        vm.runInContext(args[0] as string, this.webViews.get(view.handle)!);
        return;
      case 'animateToRegion':
        return this.moveMap(view, JSON.parse(args[0] as string) as object);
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

  /** The sizes and places of views, for the script. */
  readonly measuring = {
    measure: (view: View, answer: Frame): void => {
      const { x, y, width, height } = this.layout.frameOf(view);
      const place = this.placeIn(undefined, view);
      answer(x, y, width, height, place.x, place.y);
    },
    measureInWindow: (view: View, answer: Frame): void => answer(...this.boundsOf(view)),
    measureLayout: (view: View, container: View, _fail: unknown, answer: Frame): void => {
      const { x, y, width, height } = this.placeIn(container, view);
      answer(x, y, width, height);
    },
    getBoundingClientRect: (view: View) => this.boundsOf(view),
  };

  /** The interface through which React draws. */
  readonly manager = {
    registerEventHandler: (tell: Tell): void => {
      this.tellApp = tell;
    },
    createNode: (tag: number, name: string, _root: number, props: Props, handle: object): View => {
      const known = this.app.hasView(name) ? name : 'UnimplementedNativeView';
      return this.draw({ ...NATIVE, tag, name: known, props: {}, handle, children: [] }, props);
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
      this.layOut();
    },
    dispatchCommand: (view: View, command: string, args: unknown[]): void =>
      this.app.soon(() => this.obey(view, command, args)),
    ...this.measuring,
    findShadowNodeByTag_DEPRECATED: () => null,
    compareDocumentPosition: () => 0,
    findNodeAtPoint() {},
    setNativeProps() {},
    sendAccessibilityEvent() {},
    setIsJSResponder: (view: View, isTouched: boolean): void => {
      if (isTouched) this.touched = view;
      else if (this.touched?.tag === view.tag) this.touched = undefined;
    },
    configureNextLayoutAnimation() {},
    unstable_DefaultEventPriority: 32,
    unstable_DiscreteEventPriority: 2,
    unstable_ContinuousEventPriority: 8,
    unstable_IdleEventPriority: 268435456,
    unstable_getCurrentEventPriority: () => 32,
  };
}
