import type { App } from './app.ts';
import type { View } from './screen.ts';

/** What a text field holds natively. The script is told of it, and may be late. */
export type Field = {
  view: View;
  text: string;
  /** The selected part of the text. If it is empty, the cursor is there. */
  start: number;
  end: number;
  /** How many changes the script was told of. It names the last one that it knows when it sets the text. */
  changes: number;
  /** Whether the whole text is selected at the next layout. */
  selectsAtLayout: boolean;
};

/** How long the keyboard takes to open or close. */
const KEYBOARD_MS = 250;
/** How long a new window takes until it can have the keyboard. */
const WINDOW_MS = 80;

/** The characters that the keyboard offers for a `keyboardType` (ReactTextInputManager.kt). Digits may be Hindi ones. */
const KEYS: Record<string, RegExp> = {
  'number-pad': /\p{Nd}/u,
  'decimal-pad': /[\p{Nd}.,]/u,
  numeric: /[\p{Nd}.,-]/u,
  'phone-pad': /[\p{Nd}+*#(),./ ;N-]/u,
};

/** The text fields of the screen and the keyboard, as ReactEditText.kt has them. */
export class TextFields {
  private readonly fields = new Map<number, Field>();
  /** The field with the focus in each window, by the tag of its modal; 0 for the app's own window. */
  private readonly focusedIn = new Map<number, Field>();
  /** When each window has opened. */
  private readonly openedAt = new Map<number, number>([[0, -Infinity]]);
  isKeyboardOpen = false;
  /** How often the app has taken back what was just typed, as it does if it shows the text of an earlier moment. */
  takenBack = 0;
  /** The field for which the keyboard has opened. */
  private typesInto: Field | undefined;
  private readonly app: App;
  private readonly window: () => number;

  constructor(app: App, window: () => number) {
    this.app = app;
    this.window = window;
  }

  /** The field that has the focus in the window in front. */
  get focused(): Field | undefined {
    return this.focusedIn.get(this.window());
  }

  /** How much of the display the keyboard covers, in dp. */
  get keyboardHeight(): number {
    if (!this.isKeyboardOpen) return 0;
    const { width, height } = this.app.device.display;
    return Math.round(height * (width > height ? 0.5 : 0.36));
  }

  of = ({ tag }: View): Field | undefined => this.fields.get(tag);

  windowOpened(window: number): void {
    this.openedAt.set(window, this.app.clock.now);
    // The window that has lost the focus keeps its field, but not the keyboard.
    this.setKeyboard(false);
    // ModalAttachedWatcher.kt: up to Android 10, the keyboard counts as visible until it has closed.
    if (this.app.device.androidVersion >= 30) this.app.soon(() => this.tellKeyboard('DidHide'));
  }

  appeared(view: View): void {
    const text = String(view.props.text ?? '');
    const field = { view, text, start: text.length, end: text.length, changes: 0, selectsAtLayout: false };
    this.fields.set(view.tag, field);
    field.selectsAtLayout = !!view.props.selectTextOnFocus;
    if (view.props.autoFocus) this.focus(view);
  }

  /** React has drawn the field anew. */
  updated(view: View): void {
    const field = this.fields.get(view.tag);
    if (!field) return;
    const before = field.view.props;
    field.view = view;
    const { selectTextOnFocus, text, mostRecentEventCount } = view.props;
    if (selectTextOnFocus !== before.selectTextOnFocus) field.selectsAtLayout = !!selectTextOnFocus;
    if (text !== before.text) this.setText(field, Number(mostRecentEventCount ?? 0), text as string);
  }

  /** Selects the whole text if the field has the focus and has only now got `selectTextOnFocus` (`onLayout`). */
  laidOut(view: View): void {
    const field = this.fields.get(view.tag);
    if (!field?.selectsAtLayout || !this.hasFocus(field)) return;
    field.selectsAtLayout = false;
    this.select(field, 0, field.text.length);
  }

  disappeared(view: View): void {
    const field = this.fields.get(view.tag);
    if (!field) return;
    this.fields.delete(view.tag);
    for (const [window, focused] of this.focusedIn) if (focused === field) this.focusedIn.delete(window);
    if (this.typesInto === field) this.setKeyboard(false);
  }

  private hasFocus = (field: Field): boolean => [...this.focusedIn.values()].includes(field);

  private setText(
    field: Field,
    changes: number,
    text: string | null | undefined,
    start = -1,
    end = -1,
  ): void {
    // `canUpdateWithEventCount`: the user has typed since.
    if (changes < field.changes) return;
    if (typeof text === 'string' && text !== field.text) {
      if (field.changes && this.hasFocus(field) && text && field.text.startsWith(text)) this.takenBack++;
      const isAtEnd = field.start >= field.text.length;
      field.text = text;
      field.start = field.end = isAtEnd ? text.length : Math.min(field.start, text.length);
    }
    if (start >= 0) this.select(field, start, end);
    this.app.screen.changes++;
  }

  private select(field: Field, start: number, end: number): void {
    field.start = Math.min(start, field.text.length);
    field.end = Math.min(end, field.text.length);
    if (this.hasFocus(field))
      this.app.screen.tell(field.view, 'topSelectionChange', {
        selection: { start: field.start, end: field.end },
      });
  }

  /**
   * Gives a field the focus and opens the keyboard (`requestFocusProgrammatically`). The keyboard ignores a field that a list has
   * taken out of the window (ReactViewGroup.kt, `updateSubviewClipStatus`), and goes on typing into the one before.
   */
  focus(view: View): void {
    const field = this.fields.get(view.tag);
    if (!field || view.props.editable === false || this.app.screen.isClipped(view)) return;
    this.takeFocus(field);
    this.openKeyboard();
  }

  private takeFocus(field: Field): boolean {
    const { screen } = this.app;
    const window = screen.windowOf(field.view);
    const before = this.focusedIn.get(window);
    if (before === field) return false;
    if (before) this.lostFocus(before);
    this.focusedIn.set(window, field);
    // KeyboardAnimationCallback.kt, `focusListener`
    if (before && this.isKeyboardOpen) this.tellKeyboard('WillShow');
    screen.tell(field.view, 'topFocus');
    if (field.view.props.selectTextOnFocus) this.select(field, 0, field.text.length);
    screen.scrollIntoView(field.view);
    return true;
  }

  private lostFocus({ view, text }: Field): void {
    this.app.screen.tell(view, 'topBlur');
    this.app.screen.tell(view, 'topEndEditing', { text });
  }

  /** Takes the focus from a field and closes the keyboard (`clearFocusFromJS`). */
  blur(view: View): void {
    for (const [window, field] of this.focusedIn)
      if (field.view.tag === view.tag) {
        this.focusedIn.delete(window);
        this.lostFocus(field);
        this.setKeyboard(false);
      }
  }

  /** A tap puts the cursor there, or selects all if that is what the field does when it gets the focus. */
  tapped(view: View, offset: number): void {
    const field = this.fields.get(view.tag);
    if (!field || view.props.editable === false) return;
    const isNew = this.takeFocus(field);
    if (!isNew || !view.props.selectTextOnFocus) this.select(field, offset, offset);
    this.openKeyboard();
  }

  /** A window that has only just opened gets no keyboard yet. */
  openKeyboard(): void {
    const { clock } = this.app;
    const isReady = clock.now - (this.openedAt.get(this.window()) ?? 0) >= WINDOW_MS;
    if (this.focused && this.focused.view.props.showSoftInputOnFocus !== false && isReady)
      this.setKeyboard(true);
  }

  closeKeyboard = (): void => this.setKeyboard(false);

  private setKeyboard(isOpen: boolean): void {
    if (this.isKeyboardOpen === isOpen) return;
    this.isKeyboardOpen = isOpen;
    this.typesInto = isOpen ? this.focused : undefined;
    const { app } = this;
    const what = isOpen ? 'Show' : 'Hide';
    app.screen.changes++;
    app.soon(() => this.tellKeyboard(`Will${what}`));
    app.clock.setTimeout(() => {
      if (this.isKeyboardOpen === isOpen) this.tellKeyboard(`Did${what}`);
    }, KEYBOARD_MS);
  }

  /** The tablet was turned (KeyboardAnimationCallback.kt, `onKeyboardResized`). */
  turned(): void {
    if (!this.isKeyboardOpen) return;
    this.tellKeyboard('WillShow');
    this.tellKeyboard('DidShow');
  }

  private tellKeyboard(event: 'WillShow' | 'WillHide' | 'DidShow' | 'DidHide'): void {
    const { app, keyboardHeight: height } = this;
    const target = this.focused?.view.tag ?? -1;
    const state = { height, duration: KEYBOARD_MS, timestamp: app.clock.now, target, appearance: 'light' };
    app.tell(`KeyboardController::keyboard${event}`, state);
    // React Native itself reports only the end.
    if (!event.startsWith('Did')) return;
    const { width, height: screenHeight } = app.device.display;
    const endCoordinates = { screenX: 0, screenY: screenHeight - height, width, height };
    app.tell(`keyboard${event}`, { duration: 0, easing: 'keyboard', endCoordinates });
  }

  /** Types one character at the cursor, or over the selected text. */
  typeKey(key: string): void {
    const { focused: field } = this;
    if (!field || !this.isKeyboardOpen) throw new Error(`"${key}" cannot be typed: there is no keyboard.`);
    const { keyboardType, maxLength, multiline, submitBehavior } = field.view.props;
    const startsLine = (submitBehavior ?? (multiline ? 'newline' : '')) === 'newline';
    // All keyboards have this key.
    if (key === '\n' && !startsLine) return this.submit(field);
    const keys = KEYS[String(keyboardType)];
    if (keys && key && !keys.test(key))
      throw new Error(`The keyboard (${String(keyboardType)}) has no "${key}".`);
    const text = field.text.slice(0, field.start) + key + field.text.slice(field.end);
    if (typeof maxLength === 'number' && text.length > maxLength) return;
    this.change(field, text, field.start + key.length);
  }

  /** Deletes the selected text, or the character before the cursor. */
  deleteKey(): void {
    const { focused: field } = this;
    if (!field) return;
    const start = field.start === field.end ? Math.max(0, field.start - 1) : field.start;
    this.change(field, field.text.slice(0, start) + field.text.slice(field.end), start);
  }

  /** "Select all", from the menu that a long press opens. */
  selectAll(): void {
    const { focused: field } = this;
    if (field) this.select(field, 0, field.text.length);
  }

  private change(field: Field, text: string, cursor: number): void {
    const { screen } = this.app;
    field.text = text;
    field.start = field.end = cursor;
    field.changes++;
    // TextView, `bringPointIntoView`
    screen.scrollIntoView(field.view);
    screen.tell(field.view, 'topChange', { text, eventCount: field.changes });
    screen.tell(field.view, 'topSelectionChange', { selection: { start: cursor, end: cursor } });
    screen.changes++;
  }

  /** What the return key does if it starts no new line (`shouldSubmitOnReturn`, `shouldBlurOnReturn`). */
  private submit(field: Field): void {
    const behavior = String(field.view.props.submitBehavior ?? 'blurAndSubmit');
    if (behavior !== 'newline') this.app.screen.tell(field.view, 'topSubmitEditing', { text: field.text });
    if (behavior === 'blurAndSubmit') this.blur(field.view);
  }

  obey(view: View, command: string, args: unknown[]): void {
    const field = this.fields.get(view.tag);
    if (command === 'focus') this.focus(view);
    if (command === 'blur') this.blur(view);
    if (command === 'setTextAndSelection' && field)
      this.setText(field, ...(args as [number, string | null, number, number]));
  }
}
