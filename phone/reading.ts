import type { Screen, View } from './screen.ts';

/** Icons are characters of special fonts. */
const ICONS = /[\uE000-\uF8FF\u{F0000}-\u{FFFFF}]/gu;

const isHidden = ({ props }: View): boolean =>
  props.importantForAccessibility === 'no-hide-descendants' || props.display === 'none';

/** The visible views, from top to bottom. */
function* walk(screen: Screen, views: View[]): Generator<View> {
  for (const view of views) {
    if (isHidden(view)) continue;
    yield view;
    yield* walk(screen, screen.inSight(view));
  }
}

/** The views in front. What is behind an open sheet cannot be reached, and is left out. */
export function viewsInFront(screen: Screen): View[] {
  const all = [...walk(screen, screen.views)];
  const sheets = all.filter(({ name }) => name === 'ModalHostView');
  if (!sheets.length) return all;
  // The sheet that was opened last is on top.
  const top = sheets.reduce((one, other) => (one.tag > other.tag ? one : other));
  return [...walk(screen, [top])];
}

export function textOf(view: View): string {
  const text = ({ name, props, children }: View): string =>
    name === 'RCTRawText' ? String(props.text) : children.map(text).join('');
  return text(view).replace(ICONS, '').trim();
}

export const nameOf = (view: View): string =>
  (view.props.accessibilityLabel as string | undefined) || textOf(view);

type State = { selected?: boolean; checked?: boolean; disabled?: boolean };
const stateOf = (view: View): State => (view.props.accessibilityState as State | undefined) ?? {};

const CONTROLS = ['button', 'tab', 'radio', 'checkbox', 'switch', 'menuitem', 'link'];

/** Whether the view reacts to a tap. */
export const isControl = (view: View): boolean =>
  CONTROLS.includes(view.props.accessibilityRole as string) && !stateOf(view).disabled;

export const isChosen = (view: View): boolean => Boolean(stateOf(view).selected || stateOf(view).checked);

export const isText = ({ name }: View): boolean => name === 'RCTText';
