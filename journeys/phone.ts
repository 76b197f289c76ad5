import assert from 'node:assert/strict';
import { after, afterEach, before, beforeEach } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Browser, Locator, Page } from 'playwright-core';
import type { BackOffice } from '../backoffice/server.ts';
import { openBrowser, type Size, type Visit, visit } from './browser.ts';

export type Phone = {
  readonly page: Page;
  readonly office: BackOffice;
  /** Opens the app as a phone does that nobody is signed in on. Its clock can be put forward. */
  open(): Promise<void>;
  /** Opens the app with somebody signed in, on a phone that was not opened yet. */
  signIn(staffId: number): Promise<void>;
  /** Signs in by hand, with everybody's PIN unless another is given. */
  enterWithPin(mobile: string, pin?: string): Promise<void>;
  /** Presses the first button of this name; a text has to be the whole name. */
  press(name: string | RegExp): Promise<void>;
  /** Puts a text into the field of this name. */
  type(label: string, text: string): Promise<void>;
  /** Waits until a text stands on the screen. */
  shows(text: string | RegExp): Promise<void>;
};

/**
 * One browser for a file of journeys, and for each of them a phone and a shop of its own, unless it
 * stands beside another phone.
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
    here = await visit({ browser, size, beside });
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
      // The screen moves on to the PIN by itself, and takes along what is typed at that moment.
      const number = here.page.getByLabel('Mobile Number', { exact: true });
      do await number.fill(mobile);
      while ((await number.inputValue()) !== mobile);
      await type('4-Digit PIN', pin);
    },
    async press(name) {
      // A page that has just gone behind another one may still be there for a moment.
      const button = here.page
        .getByRole('button', { name, exact: typeof name === 'string' })
        .filter({ visible: true })
        .first();
      const end = Date.now() + 60_000;
      for (;;)
        try {
          // A packer's buttons change their place when the page scrolls, and a press would miss them.
          await button.scrollIntoViewIfNeeded({ timeout: 10_000 });
          if (await isPressed(button)) return;
        } catch (error) {
          // Both stay with the button that they found, even when its page has gone behind another: look again.
          if (String(error).includes('performing click') || Date.now() > end) throw error;
        }
    },
    type,
    shows: (text) => here.page.getByText(text, { exact: true }).first().waitFor(),
  };
}

/** Clicks a button. Where the page moves between the two halves of the click, no button hears of it. */
async function isPressed(button: Locator): Promise<boolean> {
  const one = (await button.elementHandle({ timeout: 10_000 }))!;
  const heard = one.evaluate(
    (element) =>
      new Promise<boolean>((resolve) => {
        const hear = ({ target }: Event) => resolve(element.contains(target as Node));
        addEventListener('click', hear, { capture: true, once: true });
      }),
  );
  // A page that goes at once takes the answer along.
  const answer = heard.catch(() => true);
  await one.click({ timeout: 10_000 });
  return Promise.race([answer, sleep(5000, false)]);
}

/** The demo kitchen's waiting batches call whoever may make them, right after the sign-in and over everything. */
export function leaveNoBatchWaiting({ office }: Pick<Phone, 'office'>): void {
  for (const batch of office.shop.factory.batches) if (batch.status === 'queued') batch.status = 'accepted';
}

/** Pairs the label printer, as the Labels page does once for each phone. */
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

/** What the phone keeps under a key. */
export const kept = ({ page }: Pick<Phone, 'page'>, key: string): Promise<string> =>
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

/** Gives files to what a button asks for. A press that meets a picture just coming in above it counts for nothing. */
export async function giveFiles(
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

/** Presses what has come up over a page. At first it takes no tap: that would be meant for what lay there before. */
export async function answer({ page, press }: Pick<Phone, 'page' | 'press'>, name: string): Promise<void> {
  await page.getByRole('button', { name, exact: true }).waitFor();
  await sleep(1500);
  await press(name);
}

/** Waits until a part of the page no longer moves. */
export async function rests(part: Locator): Promise<void> {
  const place = async (): Promise<string> => JSON.stringify(await part.boundingBox());
  let before: string;
  do {
    before = await place();
    await sleep(500);
  } while ((await place()) !== before);
}

/** Waits for something that no text on the screen tells. */
export async function until(isSo: () => boolean | Promise<boolean>): Promise<void> {
  const end = Date.now() + 60_000;
  while (!(await isSo())) {
    assert.ok(Date.now() < end, 'It did not happen in time.');
    await sleep(50);
  }
}

/** Has sheets and pages come and go at once: whoever opens a hundred of them would wait half a minute. */
export async function atOnce({ page }: Pick<Phone, 'page'>): Promise<void> {
  const tools = await page.context().newCDPSession(page);
  await tools.send('Animation.enable');
  await tools.send('Animation.setPlaybackRate', { playbackRate: 100 });
}
