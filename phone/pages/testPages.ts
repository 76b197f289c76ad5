import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { PAGES, type PageKey } from '../../src/pages/pages.ts';
import { type Display, DISPLAYS } from '../display.ts';
import { Phone } from '../phone.ts';
import { Explorer } from './explore.ts';

const OWNER = 1;

type Holding = { display: Display; fontScale?: number; isSideways?: boolean };

/** How the phone or tablet is held, and how large its letters are. */
const HOLDINGS = {
  'on a phone': { display: DISPLAYS.phone },
  'on a small phone with large letters': { display: DISPLAYS.small, fontScale: 1.3 },
  'on a phone that is held sideways': { display: DISPLAYS.phone, isSideways: true },
  'on a tablet that lies sideways, with large letters': {
    display: DISPLAYS.tablet,
    fontScale: 1.3,
    isSideways: true,
  },
} satisfies Record<string, Holding>;

/** Two halves that take about the same time. Each has test files of its own, so that they run in parallel. */
const STOCK: PageKey[] = [
  'products',
  'factory',
  'purchases',
  'godowns',
  'labels',
  'shipping',
  'scan',
  'gifts',
];
const isStock = ({ key }: { key: PageKey }): boolean => STOCK.includes(key);

/**
 * Opens each of these pages and everything that can be opened from it. Whatever is there has to be readable, within reach and,
 * if it is a field, ready for typing.
 */
export function testPages(holding: keyof typeof HOLDINGS, half: 'stock' | 'sales'): void {
  const { display, fontScale, isSideways }: Holding = HOLDINGS[holding];
  const phone = new Phone({ staffId: OWNER, display, fontScale });
  before(phone.open);
  after(() => phone.office && phone.close());
  for (const { key, label } of PAGES.filter((page) => isStock(page) === (half === 'stock')))
    test(`everything on the page ${label} can be read and reached ${holding}`, async () => {
      phone.office.shop.staff.find(({ id }) => id === OWNER)!.tabs = ['pos', key];
      const explorer = new Explorer(phone, async () => {
        if (phone.display.width !== display.width) await phone.turn();
        await phone.reset();
        // The name of a tab may end with the number of things that wait there.
        await phone.press(new RegExp(`^${label}(,|$)`));
        await phone.closeKeyboard();
        if (isSideways) await phone.turn();
      });
      await explorer.explore(label);
      assert.ok(explorer.looks);
      const flaws = [...explorer.flaws].map(([flaw, way]) => `${flaw} (${way})`);
      assert.equal(flaws.join('\n'), '');
    });
}
