import assert from 'node:assert/strict';
import { afterEach, beforeEach } from 'node:test';
import { startReceiptPrinter } from '../backoffice/receiptPrinter.ts';
import { type BackOffice, openBackOffice } from '../backoffice/server.ts';
import { App } from './android/app.ts';
import { type Display, DISPLAYS, isTablet, type Point } from './android/display.ts';
import { feel, type FingerMove, moveFinger, tapAt, type Taker } from './android/finger.ts';
import { PhoneConnection } from './android/phoneConnection.ts';
import type { Microphone } from './android/native/audio.ts';
import type { Printer } from './android/native/bluetooth.ts';
import type { Fault } from './android/native/library.ts';
import { Notifications } from './android/native/notifications.ts';
import type { SignInService } from './android/native/phoneSignIn.ts';
import type { ReceiptPrinter } from './android/native/tcp.ts';
import { isScroller } from './android/nativeViews.ts';
import { isChosen, isControl, isText, nameOf, textOf, viewsInFront } from './reading.ts';
import type { View } from './android/screen.ts';
import { aimAt, hiddenBy, missOf, remainingOf, seenPart } from './sight.ts';
import { Storage } from './android/storage.ts';

// The phone is in India, wherever the tests run.
process.env.TZ = 'Asia/Kolkata';

/** The screen has settled when it has not changed for this long, in the phone's own time. */
const STILL_MS = 500;
/** Some screens never settle. */
const MOST_ROUNDS = 20;
/** The time between two keys. */
const KEY_MS = 60;
/** How long a person looks at the screen before the next tap. */
const LOOK_MS = 1000;
/** The time between the taps of a double tap. */
const DOUBLE_TAP_MS = 150;
/** How far apart these taps are, in dp. */
const SPREAD = 20;
/** How often a finger moves to scroll to something. */
const MOST_MOVES = 40;
/** How long the phone may take to show something, in its own time. */
const PATIENCE_MS = 120_000;

type Name = string | RegExp;

const matches = (text: string, name: Name): boolean =>
  typeof name === 'string' ? text === name : name.test(text);

export type PhoneOptions = {
  /** The id of an employee who is signed in already. */
  staffId?: number;
  /** Another phone, whose storage is copied. */
  like?: Phone;
  /** Native libraries that fail, by package name. */
  faults?: Record<string, Fault>;
  /** By default, a phone of ordinary size. */
  display?: Display;
  /** How much larger than usual the letters are. */
  fontScale?: number;
  /** The API level; by default, that of Android 14. */
  androidVersion?: number;
};

/** A phone with the app on it, and a back office of its own. */
export class Phone {
  office!: BackOffice;
  line!: PhoneConnection;
  storage!: Storage;
  signInService!: SignInService;
  notifications!: Notifications;
  microphone!: Microphone;
  printer!: Printer;
  receiptPrinter!: ReceiptPrinter & { close: () => void };
  hasUpdate = false;
  app!: App;
  display!: Display;
  readonly androidVersion: number;
  private readonly options: PhoneOptions;

  constructor(options: PhoneOptions = {}) {
    this.options = options;
    this.androidVersion = options.androidVersion ?? 34;
  }

  /** Opens the app on a new phone. */
  readonly open = async (): Promise<void> => {
    const { display = DISPLAYS.phone, fontScale = 1 } = this.options;
    this.display = { ...display, fontScale };
    this.office = await openBackOffice({ port: 0 });
    this.line = new PhoneConnection(this.office.url);
    this.signInService = { isSetUp: false, readsSms: false };
    this.notifications = new Notifications();
    this.microphone = { isAllowed: true, isTaken: false, open: new Set() };
    this.printer = { isOn: true, packetSize: 247, received: '', isLinked: false };
    this.receiptPrinter = {
      isOn: true,
      hasPaper: true,
      ...(await startReceiptPrinter(() => this.office.shop)),
    };
    await this.reset();
  };

  /** Opens the app as if it had just been installed. The shop stays as it is. */
  readonly reset = async (): Promise<void> => {
    this.storage = new Storage(this.options.like?.storage);
    if (this.options.staffId) this.keepSignIn(this.options.staffId);
    await this.restart();
  };

  /** Kills the app at once, and opens it again. */
  readonly restart = async (): Promise<void> => {
    this.storage = new Storage(this.storage);
    this.printer.isLinked = false;
    this.microphone.open.clear();
    // The app that was killed is left out, so that its memory is freed.
    const { app, ...device } = this;
    app?.screen.close();
    this.app = new App({ ...device, faults: this.options.faults ?? {} });
    await this.settle();
  };

  readonly close = (): Promise<void> => {
    this.receiptPrinter.close();
    this.app.screen.close();
    return this.office.close();
  };

  /**
   * Lets the app run until its screen has settled. The phone's clock is moved forward, so this takes no real
   * time.
   */
  readonly settle = async (): Promise<void> => {
    const { clock, screen } = this.app;
    for (let round = 0, changes = -1; changes !== screen.changes && round < MOST_ROUNDS; round++) {
      changes = screen.changes;
      await this.line.waitForAnswers();
      await clock.tickAsync(STILL_MS);
    }
  };

  readonly pass = async (ms: number): Promise<void> => {
    await this.app.clock.tickAsync(ms);
    await this.settle();
  };

  /** All visible texts, from top to bottom. */
  readonly texts = (): string[] => viewsInFront(this.app.screen).filter(isText).map(textOf).filter(Boolean);

  /** Waits until a text is on the screen. */
  readonly shows = async (text: Name): Promise<void> => {
    await this.find(`text ${text}`, (view) => isText(view) && matches(textOf(view), text));
  };

  /** Waits until the tab or option with this name is selected. */
  readonly isOn = async (name: Name): Promise<void> => {
    await this.find(`chosen ${name}`, (view) => isChosen(view) && matches(nameOf(view), name));
  };

  /**
   * Presses the first button, tab or option with this name. A string has to be the whole name. Then waits until the screen
   * has settled, or only for `pauseMs`.
   */
  readonly press = async (name: Name, pauseMs?: number): Promise<void> => {
    await this.tap(`button ${name}`, (view) => isControl(view) && matches(nameOf(view), name));
    await (pauseMs ? this.app.clock.tickAsync(pauseMs) : this.pass(LOOK_MS));
  };

  /** Taps twice on a button, as people do when nothing seems to happen. They do not hit exactly the same spot. */
  readonly pressTwice = async (name: Name): Promise<void> => {
    const point = await this.tap(`button ${name}`, (view) => isControl(view) && matches(nameOf(view), name));
    await this.app.clock.tickAsync(DOUBLE_TAP_MS);
    await tapAt(this.app, { ...point, x: point.x + SPREAD });
    await this.pass(LOOK_MS);
  };

  /** Taps into the field with this label and types. What is selected is replaced, other text stays. */
  readonly type = async (label: string, text: string): Promise<void> => {
    await this.tap(`field ${label}`, (view) => view.name === 'AndroidTextInput' && nameOf(view) === label);
    await this.settle();
    await this.typeAtOnce(text);
  };

  /** Selects all that stands in the field with this label, and types something else. */
  readonly retype = async (label: string, text: string): Promise<void> => {
    await this.type(label, '');
    this.app.screen.fields.selectAll();
    await this.typeAtOnce(text);
  };

  /** Types into the field that has the focus, key by key. */
  readonly typeAtOnce = async (text: string): Promise<void> => {
    for (const key of text) {
      this.app.screen.fields.typeKey(key);
      await this.app.clock.tickAsync(KEY_MS);
    }
    await this.settle();
  };

  /** The buttons that do not react to the next tap, because a list takes it to close the keyboard. */
  readonly deadButtons = (): string[] => {
    const { screen } = this.app;
    const buttons = viewsInFront(screen).filter(isControl);
    return buttons.filter((view) => isDead(this.app, view)).map(nameOf);
  };

  /** Presses the back button. It closes the keyboard first, and then what is open. */
  readonly back = async (): Promise<void> => {
    const { fields, modal } = this.app.screen;
    if (fields.isKeyboardOpen) fields.closeKeyboard();
    else if (modal) this.app.screen.tell(modal, 'topRequestClose');
    else this.app.tell('hardwareBackPress');
    await this.settle();
  };

  /** Some pages open the keyboard by themselves. Their tabs are hidden until it is closed. */
  readonly closeKeyboard = async (): Promise<void> => {
    if (this.app.screen.fields.isKeyboardOpen) await this.back();
  };

  /** Turns the tablet by a quarter. */
  readonly turn = async (): Promise<void> => {
    const { width, height } = this.display;
    assert.ok(isTablet(this.display), 'The app stays upright on phones');
    this.display = { ...this.display, width: height, height: width };
    this.app.turn(this.display);
    await this.settle();
  };

  /**
   * Moves a finger that starts on a button, or beside all buttons if `name` is null.
   * Returns what has taken it over.
   */
  readonly pull = async (name: Name | null, way: FingerMove): Promise<Taker> => {
    const from = await this.find(`place ${name}`, (view) =>
      name ? isControl(view) && matches(nameOf(view), name) : view.name === 'RNGestureHandlerDetector',
    );
    const taker = await moveFinger(this.app, await this.reach(name ? from : from.children[0]!), way);
    await this.settle();
    return taker;
  };

  /** Swipes to the next page. */
  readonly swipe = (): Promise<Taker> => this.pull(null, { across: -160 });

  private async tap(what: string, isMeant: (view: View) => boolean): Promise<Point> {
    return this.tapView(await this.find(what, isMeant, true));
  }

  readonly pressView = async (view: View): Promise<void> => {
    await this.tapView(view);
    await this.pass(LOOK_MS);
  };

  /** Taps on a view, as a person does: in the middle of what can be seen of it. */
  private async tapView(view: View): Promise<Point> {
    const point = await this.reach(view);
    const miss = missOf(this.app.screen, view, point);
    if (miss) throw new Error(miss);
    const touched = await tapAt(this.app, point);
    if (touched && isScroller(touched))
      throw new Error(`The first tap on "${nameOf(view)}" only closes the keyboard`);
    return point;
  }

  /** Scrolls with a finger until a view can be seen, and returns where to touch it. */
  private async reach(view: View): Promise<Point> {
    const { screen } = this.app;
    for (let move = 0; move < MOST_MOVES; move++) {
      const hidden = hiddenBy(screen, view);
      if (!hidden) break;
      if (!(await this.drag(hidden.list, hidden.shift))) break;
    }
    const point = aimAt(screen, view);
    if (typeof point === 'string') throw new Error(point);
    return point;
  }

  /** Moves the content of a list with a finger, by half its size at most. Returns whether it has moved. */
  private async drag(list: View, shift: Point): Promise<boolean> {
    const { scrolling } = this.app.screen;
    const { x, y, width, height } = seenPart(this.app.screen, list);
    const step = (way: number, room: number): number => Math.max(-room / 2, Math.min(room / 2, way));
    const before = scrolling.offsetOf(list);
    await moveFinger(
      this.app,
      { x: x + width / 2, y: y + height / 2 },
      { across: -step(shift.x, width), along: -step(shift.y, height) },
    );
    await this.settle();
    const now = scrolling.offsetOf(list);
    return now.x !== before.x || now.y !== before.y;
  }

  /** Waits for a view. If it `mayBeFurtherDown`, the lists are scrolled until it is there. */
  private async find(
    what: string,
    isMeant: (view: View) => boolean,
    mayBeFurtherDown = false,
  ): Promise<View> {
    const { clock, screen, errors } = this.app;
    const end = clock.now + PATIENCE_MS;
    for (let round = 0; ; round++) {
      const views = viewsInFront(screen);
      const view = views.find(isMeant);
      if (view) return view;
      const list = mayBeFurtherDown && round > 2 && views.find((one) => remainingOf(screen, one) > 0);
      if (list) await this.drag(list, { x: 0, y: Infinity });
      if (clock.now > end) {
        throw new Error([`There is no ${what}, only`, this.texts().join(' · '), ...errors].join('\n'));
      }
      await this.settle();
    }
  }

  private keepSignIn(staffId: number): void {
    const { id, name, role, permissions } = this.office.shop.staff.find((one) => one.id === staffId)!;
    const user = { salesman_id: id, username: name, role, permissions };
    this.storage.secure.set('kvr_auth_token', this.office.tokenFor(staffId));
    this.storage.secure.set('kvr_auth_user', JSON.stringify(user));
  }
}

function isDead(app: App, view: View): boolean {
  const point = aimAt(app.screen, view);
  if (typeof point === 'string') return false;
  const touched = feel(app, point);
  return !!touched && isScroller(touched);
}

/** A phone for a test file, new for each test. The test fails if the app reports an error. */
export function phone(options?: PhoneOptions): Phone {
  const one = new Phone(options);
  beforeEach(one.open);
  afterEach(async () => {
    await one.close();
    assert.deepEqual(one.app.errors, []);
  });
  return one;
}
