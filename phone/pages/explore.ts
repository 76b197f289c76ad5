import { readFileSync } from 'node:fs';
import { scriptFile } from '../build.ts';
import type { Phone } from '../phone.ts';
import { textLayoutOf } from '../android/layout.ts';
import { contrastOf } from './colours.ts';
import { deafToast, flawsOf, LEAST_CONTRAST } from './flaws.ts';
import { isChosen, isControl, nameOf, textOf, viewsInFront } from '../reading.ts';
import type { Screen, View } from '../android/screen.ts';
import { isEmpty, middleOf, missOf, remainingOf, seenPart } from '../sight.ts';
import type { Field } from '../android/textFields.ts';

/** How many sheets are opened over each other. */
const MOST_SHEETS = 2;
/** How often the back button is pressed to leave a sheet, which may ask whether to discard what was typed. */
const MOST_BACKS = 4;

const TOAST_MS = 6000;

/** The height above the keyboard at which all bars are shown. */
const LEAST_ROOM = 480;

/** How often the end of a list is scrolled to, because the list grows when its rows are drawn. */
const MOST_TRIES = 5;

/** Fields for several lines are higher, and their text begins at the top. */
const TALL_FIELD = 56;

/** Stands for a place from which the back button does not lead back. Then the app is opened anew. */
const LOST = '';

/** A number or a day. People have to see all of it. */
const NUMBERS = /^[\d.,-]+$/;

/** Codes that are written without spaces. */
const CODE = /\b(IP|GST|GSTIN|UPI)\b/;

/** What is typed into a field. */
function sampleFor(field: View): string {
  const { keyboardType, multiline } = field.props;
  if (keyboardType === 'number-pad') return '12';
  if (/pad|numeric/.test(String(keyboardType))) return keyboardType === 'phone-pad' ? '98220' : '12.5';
  return CODE.test(nameOf(field)) ? 'kaju' : multiline ? 'ka ju\nla' : 'ka ju';
}

const script = readFileSync(scriptFile(), 'utf8');

/** The control's name if the app itself gives it, such as "Controls". Names of goods and people are not in the script. */
function ownNameOf(view: View): string {
  // A count may follow: "Approvals, 3 waiting".
  const [name = ''] = nameOf(view).split(/,| ·|\d/, 1);
  const isOwn = ['"', "'", '`'].some((quote) => script.includes(quote + name.trim() + quote));
  return isOwn ? name.trim() : '';
}

/** The buttons that are in no list, so that nobody can scroll to them. */
const fixedButtons = (screen: Screen): View[] =>
  viewsInFront(screen).filter(
    (view) => isControl(view) && !screen.parentsOf(view).some(({ name }) => name === 'RCTScrollView'),
  );

const isSeen = (screen: Screen, view: View): boolean => !isEmpty(seenPart(screen, view));

/** What a control looks like. The rows of a list are alike, whatever they say, so that one of them is enough. */
function kindOf(phone: Phone, view: View): string {
  const { width } = phone.app.screen.layout.frameOf(view);
  const { accessibilityRole: role, backgroundColor } = view.props;
  const parts = ({ name, children }: View): string => `${name[3]}${children.map(parts).join('')}`;
  return [Math.round(width), role, backgroundColor, parts(view), ownNameOf(view)].join();
}

/** Opens everything that can be opened from a page, and notes what a person could not read, reach or type there. */
export class Explorer {
  /** What is wrong, with the way to the first place where it was seen. */
  readonly flaws = new Map<string, string>();
  /** How many pages, sheets and their tabs were looked at. */
  looks = 0;
  private readonly tried = new Set<string>();
  /** The buttons that were in sight without a keyboard, by their tags. */
  private seen = new Set<number>();
  /** The places whose lists were scrolled to their end. */
  private readonly scrolled = new Set<string>();
  private readonly phone: Phone;
  private readonly open: () => Promise<void>;
  private readonly leaveOut: RegExp | undefined;

  /** `open` opens the page on a phone that is like new. Controls whose names match `leaveOut` are not pressed. */
  constructor(phone: Phone, open: () => Promise<void>, leaveOut?: RegExp) {
    this.phone = phone;
    this.open = open;
    this.leaveOut = leaveOut;
  }

  async explore(page: string): Promise<void> {
    do await this.open();
    while ((await this.explorePart([page], [])) === LOST);
  }

  private note(flaw: string, way: string[]): void {
    if (!this.flaws.has(flaw)) this.flaws.set(flaw, way.map((name) => name.slice(0, 40)).join(' → '));
  }

  private noteAll(flaws: string[], way: string[]): void {
    for (const flaw of flaws) this.note(flaw, way);
  }

  private async look(way: string[]): Promise<void> {
    const { phone } = this;
    this.looks++;
    const deaf = deafToast(phone.app.screen);
    if (deaf) this.note(deaf, way);
    await phone.closeKeyboard();
    // A toast may cover something, but not for long.
    if (flawsOf(phone.app.screen).length) await phone.pass(TOAST_MS);
    this.noteAll([...flawsOf(phone.app.screen), ...phone.app.errors.splice(0)], way);
    await this.lookAtLastRows(way);
    const { screen } = phone.app;
    this.seen = new Set(fixedButtons(screen).flatMap((view) => (isSeen(screen, view) ? view.tag : [])));
  }

  /** With less room above the keyboard, pages hide their bars for it. */
  private hasRoom(): boolean {
    const { fields, device } = this.phone.app.screen;
    return device.display.height - fields.keyboardHeight > LEAST_ROOM;
  }

  /** Long lists draw their last rows only when somebody scrolls there, where bars and buttons may cover them. */
  private async lookAtLastRows(way: string[]): Promise<void> {
    const { phone } = this;
    const { screen } = phone.app;
    const place = this.placeName();
    if (this.scrolled.has(place)) return;
    this.scrolled.add(place);
    const drawn = new Set(viewsInFront(screen).map(nameOf));
    for (const list of viewsInFront(screen).filter((view) => remainingOf(screen, view) > 0)) {
      const before = screen.scrolling.offsetOf(list);
      for (let tries = 0; remainingOf(screen, list) > 0 && tries < MOST_TRIES; tries++) {
        screen.scrolling.scrollTo(list, screen.scrolling.rangeOf(list));
        await phone.settle();
      }
      if (viewsInFront(screen).some((view) => isControl(view) && !drawn.has(nameOf(view))))
        this.noteAll(flawsOf(screen), way);
      screen.scrolling.scrollTo(list, before);
      await phone.settle();
    }
  }

  /** The page or sheet in front, by its modal and its title. */
  private place(): string {
    const { screen } = this.phone.app;
    const title = viewsInFront(screen).find((view) => view.name === 'RCTText' && textOf(view));
    return `${screen.modal?.tag ?? 0} ${title ? textOf(title).replace(/\d+/g, '') : ''}`;
  }

  /** The place without its modal, which gets another tag each time. */
  private placeName = (): string => this.place().replace(/^\d+/, '');

  /** The next field or control of this place that was not tried yet. Fields come first, because a control may take them away. */
  private next(): { view: View; key: string } | undefined {
    const place = this.placeName();
    const views = viewsInFront(this.phone.app.screen);
    const isField = (view: View): boolean =>
      view.name === 'AndroidTextInput' && view.props.editable !== false;
    const isTried = (view: View): boolean =>
      isControl(view) && !isChosen(view) && !this.leaveOut?.test(nameOf(view));
    for (const view of [...views.filter(isField), ...views.filter(isTried)]) {
      const key = `${place} ${isField(view) ? nameOf(view) : kindOf(this.phone, view)}`;
      if (!this.tried.has(key)) return { view, key };
    }
    return undefined;
  }

  /**
   * Tries everything in the page or sheet in front, and returns the place in which that has ended. `below` are the places from
   * which it was opened.
   */
  private async explorePart(way: string[], below: string[]): Promise<string> {
    const { phone } = this;
    const here = this.place();
    await this.look(way);
    for (let next = this.next(); next; next = this.next()) {
      const { view, key } = next;
      this.tried.add(key);
      const step = [...way, nameOf(view)];
      try {
        if (view.name === 'AndroidTextInput') await this.tryField(view, step);
        else await this.press(view);
      } catch (error) {
        this.note((error as Error).message, step);
        continue;
      }
      const there = this.place();
      // The control has closed this sheet.
      if (below.includes(there)) return there;
      const isSheet = there.split(' ')[0] !== here.split(' ')[0];
      if (!isSheet || below.length >= MOST_SHEETS) await this.look(step);
      else {
        const end = await this.explorePart(step, [...below, here]);
        // That sheet was left before everything in it was tried, so it has to be opened again.
        if (end !== there) this.tried.delete(key);
        if (end === here) continue;
        if (end !== there) return end;
      }
      for (let tries = 0; this.place() !== here && tries < MOST_BACKS; tries++) await phone.back();
      if (this.place() !== here) return LOST;
    }
    return here;
  }

  /** A toast may lie over a button for a moment. */
  private async press(view: View): Promise<void> {
    const { phone } = this;
    await phone.pressView(view).catch(async () => {
      await phone.pass(TOAST_MS);
      await phone.pressView(view);
    });
  }

  private async tryField(view: View, way: string[]): Promise<void> {
    const { phone } = this;
    const { screen } = phone.app;
    const name = nameOf(view);
    await phone.pressView(view);
    const field = screen.fields.focused;
    if (field?.view.tag !== view.tag || !screen.fields.isKeyboardOpen)
      return this.note(`"${name}" gets no keyboard`, way);
    const { height } = screen.layout.frameOf(view);
    const line = textLayoutOf(view, Infinity, screen.device.display).height;
    const seen = seenPart(screen, view);
    // The text is in the middle of the field, which may be cut off above or below it.
    if (seen.height < (Math.min(height, TALL_FIELD) + line) / 2 - 1)
      this.note(`"${name}" is covered while typing`, way);
    // A toast may lie over it for a moment.
    if (missOf(screen, view, middleOf(seen))) await phone.pass(TOAST_MS);
    const miss = missOf(screen, view, middleOf(seen));
    if (miss) this.note(`${miss} while typing`, way);
    const ink = contrastOf(screen, view, middleOf(seen));
    if (ink && ink < LEAST_CONTRAST) this.note(`what is typed into "${name}" can hardly be read`, way);
    this.checkRoom(field, way);
    const covered =
      this.hasRoom() && fixedButtons(screen).find((one) => !isSeen(screen, one) && this.seen.has(one.tag));
    if (covered) this.note(`the keyboard covers "${nameOf(covered)}"`, way);

    const sample = sampleFor(view);
    const { takenBack } = screen.fields;
    screen.fields.selectAll();
    await phone.typeAtOnce(sample);
    if (field.text.toLowerCase() !== sample)
      this.note(`"${name}" has "${field.text}" after "${sample}" was typed`, way);
    if (screen.fields.takenBack > takenBack)
      this.note(`"${name}" loses letters for a moment while typing`, way);
    if (screen.fields.focused !== field) return this.note(`"${name}" loses the keyboard while typing`, way);
    const [dead] = phone.deadButtons();
    if (dead) this.note(`the first tap on "${dead}" only closes the keyboard`, way);
    screen.fields.selectAll();
    screen.fields.deleteKey();
    await phone.settle();
    if (field.text) this.note(`"${name}" has "${field.text}" after everything was deleted`, way);
  }

  /** Notes if a field is too low for its text, or too narrow for its number. */
  private checkRoom({ view, text }: Field, way: string[]): void {
    const { screen } = this.phone.app;
    const shown = { ...view, props: { ...view.props, text } };
    const { width, height } = textLayoutOf(shown, Infinity, screen.device.display);
    const room = screen.layout.textRoomOf(view);
    const isCut =
      (!view.props.multiline && height > room.height + 1) || (NUMBERS.test(text) && width > room.width + 1);
    if (isCut) this.note(`"${nameOf(view)}" shows "${text}" in part`, way);
  }
}
