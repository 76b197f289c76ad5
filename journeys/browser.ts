import { existsSync } from 'node:fs';
import { join } from 'node:path';
import chromium from '@sparticuz/chromium';
import { type Browser, chromium as driver, type Page } from 'playwright-core';
import { type BackOffice, openBackOffice } from '../backoffice/server.ts';

/** The built browser app, made by `npm run build:web`. */
export const SITE = process.env.SITE || join(import.meta.dirname, '..', 'dist', 'web');

export const SIZES = {
  phone: { width: 390, height: 844 },
  narrow: { width: 360, height: 740 },
  tablet: { width: 800, height: 1280 },
};
export type Size = keyof typeof SIZES;

/** Linux gets the Chromium that comes with the packages, any other system its installed Chrome. */
export async function openBrowser(): Promise<Browser> {
  if (process.platform !== 'linux') return driver.launch({ channel: 'chrome' });
  return driver.launch({
    executablePath: await chromium.executablePath(),
    args: [
      '--disable-gpu',
      // Letters keep their widths, as on a phone: rounded to whole pixels a text fits that does not, or the other way round.
      '--font-render-hinting=none',
    ],
    // Chromium sets these two itself, the second from a thread of its own: where they are not there yet, all
    // variables move to another place then, and whoever reads one at that moment crashes.
    env: { ...process.env, DBUS_SESSION_BUS_ADDRESS: 'disabled:', FC_FONTATIONS: '1' },
  });
}

export type Visit = {
  page: Page;
  office: BackOffice;
  /** Puts a signed-in staff member into the phone, as if the app had been used before. */
  signIn(staffId: number): Promise<void>;
  close(): Promise<void>;
};

type Options = {
  size?: Size;
  browser?: Browser;
  site?: string;
  /** A colleague's phone, in whose shop this one is. */
  beside?: { office: BackOffice };
};

/** A phone (or tablet) of its own, with a back office of its own. */
export async function visit({ size = 'phone', browser, site = SITE, beside }: Options = {}): Promise<Visit> {
  if (!existsSync(site)) throw new Error('Build the browser app first: npm run build:web');
  const own = browser ?? (await openBrowser());
  const context = await own.newContext({
    viewport: SIZES[size],
    hasTouch: true,
    locale: 'en-IN',
    timezoneId: 'Asia/Kolkata',
  });
  const page = await context.newPage();
  // Only what hangs runs into it, also on a cold and busy machine.
  page.setDefaultTimeout(60_000);
  // After the page: a browser that has crashed opens none, and an open shop would keep the tests from ending.
  const office = beside?.office ?? (await openBackOffice({ port: 0, site }));
  office.tellsTime = false;
  return {
    page,
    office,
    async signIn(staffId) {
      const person = office.shop.staff.find(({ id }) => id === staffId)!;
      const entries = {
        kvr_auth_token: office.tokenFor(staffId),
        kvr_auth_user: JSON.stringify({
          salesman_id: person.id,
          username: person.name,
          role: person.role,
          permissions: person.permissions,
        }),
      };
      await context.addInitScript((stored) => {
        // Frames of their own have no storage.
        if (window !== top || sessionStorage.getItem('seeded')) return;
        sessionStorage.setItem('seeded', '1');
        for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, value);
      }, entries);
      await page.goto(office.url);
    },
    async close() {
      await context.close();
      if (!browser) await own.close();
      if (!beside) await office.close();
    },
  };
}
