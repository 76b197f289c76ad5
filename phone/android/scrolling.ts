import type { App } from './app.ts';
import type { Point, Rect } from './display.ts';
import { isScroller } from './nativeViews.ts';
import type { View } from './screen.ts';

/** How far each list and row has scrolled, as ReactScrollView.kt does it. */
export class Scrolling {
  private readonly offsets = new Map<number, Point>();
  private readonly app: App;

  constructor(app: App) {
    this.app = app;
  }

  readonly offsetOf = ({ tag }: View): Point => this.offsets.get(tag) ?? { x: 0, y: 0 };

  /** Whether a finger can scroll a list. One in another list also needs `nestedScrollEnabled` (ReactScrollViewManager.kt). */
  private canScroll(list: View): boolean {
    if (list.props.scrollEnabled === false) return false;
    if (list.name !== 'RCTScrollView' || list.props.nestedScrollEnabled) return true;
    return !this.app.screen
      .parentsOf(list)
      .some((outer) => outer.name === list.name && this.rangeOf(outer).y > 0);
  }

  /**
   * Calls `look` as if somebody had scrolled a view into the middle of its lists, or as near to it as they can scroll. `above`
   * says how far it is above the middle instead, as a share of the list's height.
   */
  whileShowing<T>(view: View, look: () => T, above = 0): T {
    const before = new Map(this.offsets);
    const { screen } = this.app;
    for (const list of screen.parentsOf(view).filter(isScroller).toReversed()) {
      if (!this.canScroll(list)) continue;
      const { width, height } = screen.layout.frameOf(list);
      const place = screen.placeIn(list, view);
      const range = this.rangeOf(list);
      const { x, y } = this.offsetOf(list);
      const fit = (to: number, most: number): number => Math.min(most, Math.max(0, to));
      this.offsets.set(list.tag, {
        x: fit(x + place.x + (place.width - width) / 2, range.x),
        y: fit(y + place.y + (place.height - height) / 2 + above * height, range.y),
      });
    }
    const seen = look();
    this.offsets.clear();
    for (const [tag, offset] of before) this.offsets.set(tag, offset);
    return seen;
  }

  /** How far a list can scroll. */
  rangeOf(view: View): Point {
    const { frameOf } = this.app.screen.layout;
    const { width, height } = frameOf(view);
    const content = view.children[0] ? frameOf(view.children[0]) : { x: 0, y: 0, width: 0, height: 0 };
    const isRow = view.name === 'AndroidHorizontalScrollView';
    return {
      x: isRow ? Math.max(0, content.x + content.width - width) : 0,
      y: isRow ? 0 : Math.max(0, content.y + content.height - height),
    };
  }

  /** Returns how far the list has really moved. */
  scrollTo(view: View, { x, y }: Point): Point {
    const range = this.rangeOf(view);
    const before = this.offsetOf(view);
    const next = { x: Math.min(range.x, Math.max(0, x)), y: Math.min(range.y, Math.max(0, y)) };
    const moved = { x: next.x - before.x, y: next.y - before.y };
    if (!moved.x && !moved.y) return moved;
    this.offsets.set(view.tag, next);
    this.tell(view, 'topScroll');
    this.app.screen.changes++;
    this.app.screen.checkWindow();
    return moved;
  }

  tell(view: View, event: string): void {
    const { screen } = this.app;
    const { width, height } = screen.layout.frameOf(view);
    const range = this.rangeOf(view);
    screen.tell(view, event, {
      contentOffset: this.offsetOf(view),
      contentSize: { width: range.x + width, height: range.y + height },
      layoutMeasurement: { width, height },
      contentInset: { top: 0, right: 0, bottom: 0, left: 0 },
      velocity: { x: 0, y: 0 },
      zoomScale: 1,
    });
  }

  /** The view has another size or other content. */
  laidOut(view: View): void {
    this.scrollTo(view, this.offsetOf(view));
  }

  /** `scrollToChild`: moves the list just as far as needed to show a part of it, given in its own coordinates. */
  show(view: View, part: Rect): void {
    const { width, height } = this.app.screen.layout.frameOf(view);
    const { x, y } = this.offsetOf(view);
    const shift = (start: number, size: number, room: number): number =>
      start < 0 || size > room ? start : Math.max(0, start + size - room);
    this.scrollTo(view, {
      x: x + shift(part.x, part.width, width),
      y: y + shift(part.y, part.height, height),
    });
  }

  obey(view: View, command: string, [x, y]: unknown[]): void {
    if (command === 'scrollTo') this.scrollTo(view, { x: Number(x), y: Number(y) });
    if (command === 'scrollToEnd') this.scrollTo(view, this.rangeOf(view));
  }
}
