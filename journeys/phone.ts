import { after, afterEach, before, beforeEach } from 'node:test';
import type { Browser, Page } from 'playwright-core';
import type { BackOffice } from '../backoffice/server.ts';
import { openBrowser, type Size, type Visit, visit } from './browser.ts';

export type Phone = {
  readonly page: Page;
  readonly office: BackOffice;
  /** Signs in as somebody, on a phone that was not signed in at the start. */
  signIn(staffId: number): Promise<void>;
  /** Presses the first button of this name; a text has to be the whole name. */
  press(name: string | RegExp): Promise<void>;
  /** Waits until a text stands on the screen. */
  shows(text: string | RegExp): Promise<void>;
};

/** One browser for a file of journeys, and for each of them a phone and a shop of its own. */
export function phone({ staffId, size }: { staffId?: number; size?: Size } = {}): Phone {
  let browser: Browser;
  let here: Visit;
  before(async () => {
    browser = await openBrowser();
  });
  after(() => browser.close());
  beforeEach(async () => {
    here = await visit({ browser, size });
    if (staffId) await here.signIn(staffId);
  });
  afterEach(() => here.close());
  return {
    get page() {
      return here.page;
    },
    get office() {
      return here.office;
    },
    signIn: (id) => here.signIn(id),
    press: (name) =>
      here.page
        .getByRole('button', { name, exact: typeof name === 'string' })
        .first()
        .click(),
    shows: (text) => here.page.getByText(text, { exact: true }).first().waitFor(),
  };
}
