import assert from 'node:assert/strict';
import { after, afterEach, before, beforeEach } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Browser, Locator, Page } from 'playwright-core';
import type { BackOffice } from '../backoffice/server.ts';
import { openAppPage, openBrowser, type Size, type Visit } from './browser.ts';

export type Phone = {
  readonly page: Page;
  readonly office: BackOffice;
  /** Opens the app with nobody signed in. The test can move its clock forward. */
  open(): Promise<void>;
  /** Opens the app with an employee signed in. This only works before the app is opened on the phone. */
  signIn(staffId: number): Promise<void>;
  /** Signs in with a mobile number and a PIN, which is the same for all demo staff unless it was changed. */
  enterWithPin(mobile: string, pin?: string): Promise<void>;
  /** Presses the first button with this name. A string has to be the whole name. */
  press(name: string | RegExp): Promise<void>;
  /** Replaces the text in the field with this label. */
  type(label: string, text: string): Promise<void>;
  /** Waits until a text is on the screen. */
  shows(text: string | RegExp): Promise<void>;
};

/**
 * Opens one browser for a test file. Each test gets a new phone with a back office of its own, or with
 * that of the phone `beside`.
 */
export function phone({
  staffId,
  size,
  beside,
}: { staffId?: number; size?: Size; beside?: Phone } = {}): Phone {
  let browser: Browser;
  let here: Visit;
  before(async () => {
    browser = await openBrowser();
  });
  after(() => browser.close());
  beforeEach(async () => {
    here = await openAppPage({ browser, size, beside });
    if (staffId) await here.signIn(staffId);
  });
  afterEach(() => here.close());

  const type = (label: string, text: string) => here.page.getByLabel(label, { exact: true }).fill(text);
  return {
    get page() {
      return here.page;
    },
    get office() {
      return here.office;
    },
    async open() {
      await here.page.clock.install();
      await here.page.goto(here.office.url);
    },
    signIn: (id) => here.signIn(id),
    async enterWithPin(mobile, pin = '2468') {
      await here.page.getByRole('tab', { name: 'Security PIN' }).click();
      // The focus moves on to the PIN by itself, and the number may get lost. So enter it until it stays.
      const number = here.page.getByLabel('Mobile Number', { exact: true });
      do await number.fill(mobile);
      while ((await number.inputValue()) !== mobile);
      await type('4-Digit PIN', pin);
    },
    async press(name) {
      // A page that has just been covered by another one may still be visible for a moment.
      const button = here.page
        .getByRole('button', { name, exact: typeof name === 'string' })
        .filter({ visible: true })
        .first();
      const end = Date.now() + 60_000;
      for (;;)
        try {
          // Some buttons move when the page scrolls, and a click would miss them.
          await button.scrollIntoViewIfNeeded({ timeout: 10_000 });
          if (await isPressed(button)) return;
        } catch (error) {
          // Scrolling and clicking keep to the button that they found, even if another page covers it by now. So
          // look for the button again.
          if (String(error).includes('performing click') || Date.now() > end) throw error;
        }
    },
    type,
    shows: (text) => here.page.getByText(text, { exact: true }).first().waitFor(),
  };
}

/**
 * Clicks a button, and returns whether it got the click, which is lost if the page moves
 * between press and release.
 */
async function isPressed(button: Locator): Promise<boolean> {
  const one = (await button.elementHandle({ timeout: 10_000 }))!;
  const heard = one.evaluate(
    (element) =>
      new Promise<boolean>((resolve) => {
        const hear = ({ target }: Event) => resolve(element.contains(target as Node));
        addEventListener('click', hear, { capture: true, once: true });
      }),
  );
  // If the click loads another page, the answer is lost, but the button did get the click.
  const answer = heard.catch(() => true);
  await one.click({ timeout: 10_000 });
  return Promise.race([answer, sleep(5000, false)]);
}

/** Accepts the factory's waiting batches. Otherwise they would ring after the sign-in and cover the page. */
export function acceptWaitingBatches({ office }: Pick<Phone, 'office'>): void {
  for (const batch of office.shop.factory.batches) if (batch.status === 'queued') batch.status = 'accepted';
}

/** Pairs the label printer by storing what the page Labels would store. */
export const pairPrinter = ({ page }: Pick<Phone, 'page'>): Promise<void> =>
  page.evaluate(async () => {
    const opening = indexedDB.open('kvr-key-value', 1);
    await new Promise((resolve) => {
      opening.onsuccess = resolve;
    });
    const change = opening.result.transaction('values', 'readwrite');
    change.objectStore('values').put('{"id":"counter","name":"Counter"}', '@kvr_label_printer');
    await new Promise((resolve) => {
      change.oncomplete = resolve;
    });
  });

/** The value that the phone has stored under a key. */
export const storedValue = ({ page }: Pick<Phone, 'page'>, key: string): Promise<string> =>
  page.evaluate(async (name) => {
    const opening = indexedDB.open('kvr-key-value', 1);
    await new Promise((resolve) => {
      opening.onsuccess = resolve;
    });
    const reading = opening.result.transaction('values').objectStore('values').get(name);
    await new Promise((resolve) => {
      reading.onsuccess = resolve;
    });
    return String(reading.result);
  }, key);

/** Chooses files for a button that asks for some. A press is lost if a picture comes in above the button. */
export async function chooseFiles(
  { page, press }: Pick<Phone, 'page' | 'press'>,
  button: string,
  ...files: string[]
): Promise<void> {
  const asked = page.waitForEvent('filechooser');
  const isAsked = asked.then(() => true);
  do await press(button);
  while (!(await Promise.race([isAsked, sleep(3000)])));
  await (await asked).setFiles(files);
}

/**
 * Presses a button on a card that has come up over the page. The card ignores taps at first, because they may be
 * meant for what was there before.
 */
export async function answer({ page, press }: Pick<Phone, 'page' | 'press'>, name: string): Promise<void> {
  await page.getByRole('button', { name, exact: true }).waitFor();
  await sleep(1500);
  await press(name);
}

/** Waits until an element has stopped moving. */
export async function waitUntilStill(part: Locator): Promise<void> {
  const place = async (): Promise<string> => JSON.stringify(await part.boundingBox());
  let before: string;
  do {
    before = await place();
    await sleep(500);
  } while ((await place()) !== before);
}

/** Waits for something that no text on the screen shows. */
export async function until(isSo: () => boolean | Promise<boolean>): Promise<void> {
  const end = Date.now() + 60_000;
  while (!(await isSo())) {
    assert.ok(Date.now() < end, 'It did not happen in time.');
    await sleep(50);
  }
}

/** Speeds up all animations. A test that opens a hundred sheets saves half a minute. */
export async function skipAnimations({ page }: Pick<Phone, 'page'>): Promise<void> {
  const tools = await page.context().newCDPSession(page);
  await tools.send('Animation.enable');
  await tools.send('Animation.setPlaybackRate', { playbackRate: 100 });
}
