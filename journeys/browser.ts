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

/** On Linux this is the Chromium from npm, on other systems the installed Chrome. */
export async function openBrowser(): Promise<Browser> {
  if (process.platform !== 'linux') return driver.launch({ channel: 'chrome' });
  return driver.launch({
    executablePath: await chromium.executablePath(),
    args: [
      '--disable-gpu',
      // Keep the exact widths of letters, as on a phone. With rounded widths a text may fit here
      // that does not fit there.
      '--font-render-hinting=none',
    ],
    // Chromium sets these two variables itself, the second one in a thread. If they do not exist yet, the
    // whole environment moves in memory, and a thread that reads it at that moment crashes.
    env: { ...process.env, DBUS_SESSION_BUS_ADDRESS: 'disabled:', FC_FONTATIONS: '1' },
  });
}

export type Visit = {
  page: Page;
  office: BackOffice;
  /** Stores a signed-in employee in the browser, as if the app had been used before. */
  signIn(staffId: number): Promise<void>;
  close(): Promise<void>;
};

type Options = {
  size?: Size;
  browser?: Browser;
  site?: string;
  /** Another phone, whose back office this one uses too. */
  beside?: { office: BackOffice };
};

/** Opens the app on a phone (or tablet) with a back office of its own. */
export async function openAppPage({
  size = 'phone',
  browser,
  site = SITE,
  beside,
}: Options = {}): Promise<Visit> {
  if (!existsSync(site)) throw new Error('Build the browser app first: npm run build:web');
  const own = browser ?? (await openBrowser());
  const context = await own.newContext({
    viewport: SIZES[size],
    hasTouch: true,
    locale: 'en-IN',
    timezoneId: 'Asia/Kolkata',
  });
  const page = await context.newPage();
  // So long that only a test that hangs reaches it, even on a busy machine.
  page.setDefaultTimeout(60_000);
  // Open the back office only after the page. If the browser has crashed, opening the page fails, and a back office
  // that is open by then would keep the tests from ending.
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
        // Sandboxed frames have no storage.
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
