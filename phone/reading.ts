import type { Screen, View } from './android/screen.ts';

/** Icons are characters of special fonts. */
const ICONS = /[\uE000-\uF8FF\u{F0000}-\u{FFFFF}]/gu;

const isHidden = ({ props }: View): boolean =>
  props.importantForAccessibility === 'no-hide-descendants' || props.display === 'none';

/** The views of a window, from top to bottom. */
function* walk(views: View[]): Generator<View> {
  for (const view of views) {
    // Modals are windows of their own.
    if (isHidden(view) || view.name === 'ModalHostView') continue;
    yield view;
    yield* walk(view.children);
  }
}

/** The views in front. What is behind an open sheet cannot be reached, and is left out. */
export const viewsInFront = ({ modal, views }: Screen): View[] => [...walk(modal ? modal.children : views)];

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

const looksLikeControl = ({ props }: View): boolean => CONTROLS.includes(props.accessibilityRole as string);

/** Whether the view reacts to a tap. */
export const isControl = (view: View): boolean => looksLikeControl(view) && !stateOf(view).disabled;

export const isDisabledControl = (view: View): boolean => looksLikeControl(view) && !!stateOf(view).disabled;

export const isChosen = (view: View): boolean => Boolean(stateOf(view).selected || stateOf(view).checked);

export const isText = ({ name }: View): boolean => name === 'RCTText';
