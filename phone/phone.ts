import assert from 'node:assert/strict';
import { afterEach, beforeEach } from 'node:test';
import { startReceiptPrinter } from '../backoffice/receiptPrinter.ts';
import { type BackOffice, openBackOffice } from '../backoffice/server.ts';
import { App } from './app.ts';
import { type FingerMove, moveFinger, type Taker } from './finger.ts';
import { PhoneConnection } from './phoneConnection.ts';
import type { Microphone } from './native/audio.ts';
import type { Printer } from './native/bluetooth.ts';
import type { Fault } from './native/library.ts';
import { Notifications } from './native/notifications.ts';
import type { SignInService } from './native/phoneSignIn.ts';
import type { ReceiptPrinter } from './native/tcp.ts';
import { isChosen, isControl, isText, nameOf, textOf, viewsInFront } from './reading.ts';
import type { View } from './screen.ts';
import { Storage } from './storage.ts';

// The phone is in India, wherever the tests run.
process.env.TZ = 'Asia/Kolkata';

/** The screen has settled when it has not changed for this long, in the phone's own time. */
const STILL_MS = 500;
/** Some screens never settle. */
const MOST_ROUNDS = 20;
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
  private readonly options: PhoneOptions;
  private pressed = 0;

  constructor(options: PhoneOptions = {}) {
    this.options = options;
  }

  /** Opens the app on a new phone. */
  readonly open = async (): Promise<void> => {
    this.office = await openBackOffice({ port: 0 });
    this.line = new PhoneConnection(this.office.url);
    this.storage = new Storage(this.options.like?.storage);
    this.signInService = { isSetUp: false, readsSms: false };
    this.notifications = new Notifications();
    this.microphone = { isAllowed: true, isTaken: false, open: new Set() };
    this.printer = { isOn: true, packetSize: 247, received: '', isLinked: false };
    this.receiptPrinter = {
      isOn: true,
      hasPaper: true,
      ...(await startReceiptPrinter(() => this.office.shop)),
    };
    if (this.options.staffId) this.keepSignIn(this.options.staffId);
    await this.restart();
  };

  /** Kills the app at once, and opens it again. */
  readonly restart = async (): Promise<void> => {
    this.storage = new Storage(this.storage);
    this.printer.isLinked = false;
    this.microphone.open.clear();
    this.app = new App({ ...this, faults: this.options.faults ?? {} });
    await this.settle();
  };

  readonly close = (): Promise<void> => {
    this.receiptPrinter.close();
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

  /** Presses the first button, tab or option with this name. A string has to be the whole name. */
  readonly press = async (name: Name): Promise<void> => {
    const control = await this.find(
      `button ${name}`,
      (view) => isControl(view) && matches(nameOf(view), name),
    );
    // There is no layout here, so each press is given another place, as different buttons would have.
    this.pressed += 100;
    this.app.screen.touch(control, 'topTouchStart', 0, this.pressed);
    await this.app.clock.tickAsync(80);
    this.app.screen.touch(control, 'topTouchEnd', 0, this.pressed);
    await this.settle();
  };

  /** Replaces the text in the field with this label. */
  readonly type = async (label: string, text: string): Promise<void> => {
    const field = await this.find(
      `field ${label}`,
      (view) => view.name === 'AndroidTextInput' && nameOf(view) === label,
    );
    this.app.screen.type(field, text);
    await this.settle();
  };

  /** Types into the field that has the focus. */
  readonly typeAtOnce = async (text: string): Promise<void> => {
    const { focused } = this.app.screen;
    assert.ok(focused, 'No field has the keyboard');
    this.app.screen.type(focused, text);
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
    const taker = await moveFinger(this.app, from, way);
    await this.settle();
    return taker;
  };

  /** Swipes to the next page. */
  readonly swipe = (): Promise<Taker> => this.pull(null, { across: -160 });

  private async find(what: string, isMeant: (view: View) => boolean): Promise<View> {
    const { clock, screen, errors } = this.app;
    const end = clock.now + PATIENCE_MS;
    for (;;) {
      const view = viewsInFront(screen).find(isMeant);
      if (view) return view;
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
