import { intersection } from './display.ts';
import { holdsChildren, isNative, nativeTagsIn } from './nativeViews.ts';
import type { Screen, View } from './screen.ts';

/** The native views that contain a view, from the inside out, beginning with its own. */
const nativePath = (view: View, screen: Screen): View[] =>
  screen.pathTo(view).filter((one, at) => (at ? holdsChildren(one) : isNative(one)));

/** Whether a list has taken this part of it out of the window, because it cannot be seen (ReactViewGroup.kt). */
function isClipped(child: View, parent: View, screen: Screen): boolean {
  const [list] = screen.pathTo(parent).slice(1);
  if (!parent.props.removeClippedSubviews || !list?.props.removeClippedSubviews) return false;
  const { width, height } = screen.layout.frameOf(list);
  const seen = intersection(screen.placeIn(list, child), { x: 0, y: 0, width, height });
  return !seen.width || !seen.height;
}

/** A native view's parent, and all children of that in their order. */
type Place = { parent: number; siblings: number[] };

/**
 * Whether a view has overtaken one of its siblings. Android then takes it out and puts it in again elsewhere
 * (Differentiator.cpp).
 */
function hasOvertaken(tag: number, before: number[], now: number[]): boolean {
  const isKept = new Set(now);
  let waiting = before.filter((one) => isKept.has(one));
  for (const next of now) {
    const isNextInTurn = waiting[0] === next;
    if (next === tag) return waiting.includes(tag) && !isNextInTurn;
    waiting = isNextInTurn ? waiting.slice(1) : waiting.filter((one) => one !== next);
  }
  return false;
}

/**
 * Notices when Android takes views out of the window, even for a moment. Their modals then close and do not come back by
 * themselves (ReactModalHostView.kt, `onDetachedFromWindow`), and their fields lose the focus.
 */
export class Attachment {
  private readonly places = new Map<number, Map<number, Place>>();
  private readonly screen: Screen;

  constructor(screen: Screen) {
    this.screen = screen;
  }

  /** Whether the view has left the window since the last call, even if it is back. */
  hasLeft(view: View): boolean {
    const path = nativePath(view, this.screen);
    const before = this.places.get(view.tag);
    const now = new Map(
      path.map(({ tag }, at) => {
        const parent = path[at + 1];
        return [tag, { parent: parent?.tag ?? 0, siblings: parent ? nativeTagsIn(parent) : [] }];
      }),
    );
    this.places.set(view.tag, now);
    return [...now].some(([tag, { parent, siblings }]) => {
      const last = before?.get(tag);
      // A view gets another parent when a view around it becomes a native one, or no longer is one (Differentiator.cpp).
      return last && (last.parent !== parent || hasOvertaken(tag, last.siblings, siblings));
    });
  }

  /** Whether a list has taken the view out of the window. It leaves the part with the focus where it is. */
  isClipped(view: View): boolean {
    const path = nativePath(view, this.screen);
    return path.some((one, at) => path[at + 1] && isClipped(one, path[at + 1]!, this.screen));
  }

  forget({ tag }: View): void {
    this.places.delete(tag);
  }
}
