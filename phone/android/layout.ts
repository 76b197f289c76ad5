import Yoga, {
  Align,
  BoxSizing,
  Direction,
  Display as Shown,
  Edge,
  Errata,
  FlexDirection,
  Gutter,
  Justify,
  MeasureMode,
  type Node,
  Overflow,
  PositionType,
  Wrap,
} from 'yoga-layout';
import type { Display, Rect } from './display.ts';
import type { View } from './screen.ts';
import { layOutText, runsOf, type TextLayout } from './textLayout.ts';

type Setter = (node: Node, value: never) => void;

/** Turns `flex-start` into Yoga's constant of that name, or into the default if the style is not set. */
const choice =
  (set: (node: Node, value: never) => void, names: object, usual: number): Setter =>
  (node, value) => {
    const name = String(value).replace(/(^|-)([a-z])/g, (_, _dash, letter: string) => letter.toUpperCase());
    set(node, ((names as Record<string, number>)[name] ?? usual) as never);
  };

const edges = (
  name: (edge: string) => string,
  set: (node: Node, edge: Edge, value: never) => void,
): [string, Setter][] =>
  Object.entries({
    '': Edge.All,
    Vertical: Edge.Vertical,
    Horizontal: Edge.Horizontal,
    Left: Edge.Left,
    Right: Edge.Right,
    Top: Edge.Top,
    Bottom: Edge.Bottom,
    Start: Edge.Start,
    End: Edge.End,
  }).map(([edge, which]) => [name(edge), (node, value) => set(node, which, value)]);

/** How each style reaches Yoga, as YogaStylableProps.cpp does it. A style that is not set is NaN. */
const STYLES = new Map<string, Setter>([
  ['width', (node, value) => node.setWidth(value)],
  ['height', (node, value) => node.setHeight(value)],
  ['minWidth', (node, value) => node.setMinWidth(value)],
  ['minHeight', (node, value) => node.setMinHeight(value)],
  ['maxWidth', (node, value) => node.setMaxWidth(value)],
  ['maxHeight', (node, value) => node.setMaxHeight(value)],
  ['flex', (node, value) => node.setFlex(value)],
  ['flexGrow', (node, value) => node.setFlexGrow(value)],
  ['flexShrink', (node, value) => node.setFlexShrink(value)],
  ['flexBasis', (node, value) => node.setFlexBasis(value)],
  ['aspectRatio', (node, value) => node.setAspectRatio(Number(value))],
  ['gap', (node, value) => void node.setGap(Gutter.All, value)],
  ['rowGap', (node, value) => void node.setGap(Gutter.Row, value)],
  ['columnGap', (node, value) => void node.setGap(Gutter.Column, value)],
  ['alignContent', choice((node, to) => node.setAlignContent(to), Align, Align.FlexStart)],
  ['alignItems', choice((node, to) => node.setAlignItems(to), Align, Align.Stretch)],
  ['alignSelf', choice((node, to) => node.setAlignSelf(to), Align, Align.Auto)],
  ['justifyContent', choice((node, to) => node.setJustifyContent(to), Justify, Justify.FlexStart)],
  ['flexDirection', choice((node, to) => node.setFlexDirection(to), FlexDirection, FlexDirection.Column)],
  ['flexWrap', choice((node, to) => node.setFlexWrap(to), Wrap, Wrap.NoWrap)],
  ['position', choice((node, to) => node.setPositionType(to), PositionType, PositionType.Relative)],
  ['display', choice((node, to) => node.setDisplay(to), Shown, Shown.Flex)],
  ['overflow', choice((node, to) => node.setOverflow(to), Overflow, Overflow.Visible)],
  ['boxSizing', choice((node, to) => node.setBoxSizing(to), BoxSizing, BoxSizing.BorderBox)],
  ...edges(
    (edge) => `margin${edge}`,
    (node, edge, value) => node.setMargin(edge, value),
  ),
  ...edges(
    (edge) => `padding${edge}`,
    (node, edge, value) => node.setPadding(edge, value),
  ),
  ...edges(
    (edge) => `border${edge}Width`,
    (node, edge, value) => node.setBorder(edge, value),
  ),
  ...edges(
    (edge) => (edge ? edge.toLowerCase() : 'inset'),
    (node, edge, value) => node.setPosition(edge, value),
  ),
]);

/** The padding that the theme gives a text field which has none of its own, in dp. */
const FIELD_PADDING: [string[], Edge, number][] = [
  [['paddingLeft', 'paddingStart', 'paddingHorizontal'], Edge.Left, 4],
  [['paddingRight', 'paddingEnd', 'paddingHorizontal'], Edge.Right, 4],
  [['paddingTop', 'paddingVertical'], Edge.Top, 10],
  [['paddingBottom', 'paddingVertical'], Edge.Bottom, 11],
];

/** The size that Android gives a switch. */
const SWITCH = { width: 47, height: 27 };

const isTextView = ({ name }: View): boolean => name === 'RCTText' || name === 'AndroidTextInput';
const isLaidOut = ({ name }: View): boolean =>
  !['RCTRawText', 'RCTVirtualText'].includes(name) &&
  !(name.startsWith('RNSVG') && !name.startsWith('RNSVGSvgView'));

/** What a text view shows: its text, or the placeholder of an empty field. */
export function textLayoutOf(view: View, width: number, display: Display): TextLayout {
  const { numberOfLines, multiline, placeholder, text } = view.props as Record<string, never>;
  if (view.name === 'RCTText') return layOutText(runsOf(view, display), width, numberOfLines ?? 0, display);
  const shown = { ...view, props: { ...view.props, text: text || placeholder } };
  return layOutText(runsOf(shown, display), multiline ? width : Infinity, 0, display);
}

export type Changes = {
  fresh: View[];
  /** Known views that React has drawn anew. */
  drawn: View[];
  /** Views with another size or place. */
  changed: View[];
  gone: View[];
};

/** Some views have properties of their own with the name of a style. */
const lengthOf = (value: unknown): unknown => (['number', 'string'].includes(typeof value) ? value : NaN);

type Entry = { view: View; node: Node; children: Entry[]; frame: Rect; style: View['props'] };

/** Lays out the screen with the engine that React Native itself uses. */
export class Layout {
  private readonly config = Yoga.Config.create();
  private readonly root: Node;
  private readonly entries = new Map<number, Entry>();
  private readonly parents = new Map<number, View>();
  private tops: Entry[] = [];
  private isClosed = false;
  private fresh: View[] = [];
  private drawn: View[] = [];
  private gone: View[] = [];
  private display: Display;

  constructor(display: Display) {
    this.display = display;
    // LayoutableShadowNode.cpp: the phone's pixels, and Yoga as it was when most apps were written.
    this.config.setErrata(Errata.All);
    this.config.setPointScaleFactor(display.density);
    this.root = Yoga.Node.create(this.config);
  }

  /** Yoga keeps its memory until it is told. */
  close(): void {
    if (this.isClosed) return;
    this.isClosed = true;
    this.tops.forEach((entry) => this.drop(entry));
    this.root.free();
    this.config.free();
  }

  /** Where a view lies in its parent. */
  frameOf = ({ tag }: View): Rect => this.entries.get(tag)?.frame ?? { x: 0, y: 0, width: 0, height: 0 };

  /** The size that a view has for its text, without padding and border. */
  textRoomOf({ tag }: View): { width: number; height: number } {
    const { node, frame } = this.entries.get(tag)!;
    const edge = (at: Edge): number => node.getComputedPadding(at) + node.getComputedBorder(at);
    return {
      width: frame.width - edge(Edge.Left) - edge(Edge.Right),
      height: frame.height - edge(Edge.Top) - edge(Edge.Bottom),
    };
  }

  /** The view as React has last drawn it, and all its parents, from the inside out. */
  pathTo(view: View): View[] {
    const latest = this.entries.get(view.tag)?.view ?? view;
    const parent = this.parents.get(view.tag);
    return parent ? [latest, ...this.pathTo(parent)] : [latest];
  }

  has = ({ tag }: View): boolean => this.entries.has(tag);

  /** Lays out the views, and returns the new ones, those whose size or place has changed, and those that are gone. */
  update(views: View[], display: Display): Changes {
    // An answer may still arrive after the app was killed.
    if (this.isClosed) return { fresh: [], drawn: [], changed: [], gone: [] };
    const isOther = this.display !== display;
    this.display = display;
    this.tops = this.place(this.root, this.tops, views, isOther);
    const { width, height } = display;
    this.root.setWidth(width);
    this.root.setHeight(height);
    this.root.calculateLayout(width, height, Direction.LTR);
    const changed: View[] = [];
    this.read(this.root, this.tops, changed);
    const { fresh, drawn, gone } = this;
    [this.fresh, this.drawn, this.gone] = [[], [], []];
    return { fresh, drawn, changed, gone };
  }

  private read(parent: Node, entries: Entry[], changed: View[]): void {
    if (!parent.hasNewLayout()) return;
    parent.markLayoutSeen();
    for (const entry of entries) {
      const { left, top, width, height } = entry.node.getComputedLayout();
      const { frame } = entry;
      if (frame.x !== left || frame.y !== top || frame.width !== width || frame.height !== height) {
        entry.frame = { x: left, y: top, width, height };
        changed.push(entry.view);
      }
      this.read(entry.node, entry.children, changed);
    }
  }

  /** Makes these views the children of a node. Views that React has not touched are skipped. */
  private place(parent: Node, before: Entry[], views: View[], isOther: boolean): Entry[] {
    const next = views.filter(isLaidOut).map((view) => this.entryOf(view, isOther));
    if (next.length === before.length && next.every((entry, at) => entry === before[at])) return before;
    for (const { node } of before) parent.removeChild(node);
    const kept = new Set(next);
    for (const entry of before) if (!kept.has(entry)) this.drop(entry);
    next.forEach(({ node }, at) => parent.insertChild(node, at));
    return next;
  }

  private drop(entry: Entry): void {
    this.gone.push(entry.view);
    this.entries.delete(entry.view.tag);
    this.parents.delete(entry.view.tag);
    for (const child of entry.children) {
      entry.node.removeChild(child.node);
      this.drop(child);
    }
    entry.node.free();
  }

  private entryOf(view: View, isOther: boolean): Entry {
    let entry = this.entries.get(view.tag);
    if (entry?.view === view && !isOther) return entry;
    if (!entry) {
      const node = Yoga.Node.create(this.config);
      entry = { view, node, children: [], frame: { x: 0, y: 0, width: 0, height: 0 }, style: {} };
      this.entries.set(view.tag, entry);
      this.measure(entry);
      this.fresh.push(view);
    } else if (entry.view.props !== view.props) this.drawn.push(view);
    entry.view = view;
    this.applyStyle(entry);
    for (const child of view.children) this.parents.set(child.tag, view);
    if (isTextView(view)) {
      entry.node.markDirty();
    } else entry.children = this.place(entry.node, entry.children, view.children, isOther);
    return entry;
  }

  /** Lets Yoga ask for the size of a view that draws its content itself. */
  private measure({ node, view: { name, tag } }: Entry): void {
    if (name === 'AndroidSwitch') node.setMeasureFunc(() => SWITCH);
    if (name !== 'RCTText' && name !== 'AndroidTextInput') return;
    node.setMeasureFunc((width, widthMode, height, heightMode) => {
      const room = widthMode === MeasureMode.Undefined ? Infinity : width;
      const text = textLayoutOf(this.entries.get(tag)!.view, room, this.display);
      const most = heightMode === MeasureMode.Undefined ? Infinity : height;
      return {
        width: widthMode === MeasureMode.Exactly ? width : Math.min(text.width, room),
        height: heightMode === MeasureMode.Exactly ? height : Math.min(text.height, most),
      };
    });
  }

  private applyStyle(entry: Entry): void {
    const { node, style: before, view } = entry;
    const { props, name } = view;
    for (const [style, set] of STYLES) {
      const value = lengthOf(props[style]);
      if (!Object.is(value, lengthOf(before[style]))) set(node, value as never);
    }
    entry.style = props;
    // RNGestureHandlerDetectorShadowNode.cpp: what it contains is laid out as if the detector were not there.
    if (name === 'RNGestureHandlerDetector') node.setDisplay(Shown.Contents);
    // ModalHostViewComponentDescriptor.h: a modal is as large as the display, wherever it stands.
    if (name === 'ModalHostView') {
      node.setPositionType(PositionType.Absolute);
      node.setWidth(this.display.width);
      node.setHeight(this.display.height);
    }
    // AndroidTextInputComponentDescriptor.h
    if (name === 'AndroidTextInput')
      for (const [own, edge, padding] of FIELD_PADDING) {
        const isOwn = ['padding', ...own].some((style) => (props[style] ?? undefined) !== undefined);
        node.setPadding(edge, isOwn ? ((props[own[0]!] as number | undefined) ?? NaN) : padding);
      }
  }
}
