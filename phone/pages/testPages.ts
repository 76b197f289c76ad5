import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { PAGES, type PageKey } from '../../src/pages/pages.ts';
import { type Display, DISPLAYS } from '../android/display.ts';
import { OWNER } from '../forms.ts';
import { Phone } from '../phone.ts';
import { Explorer } from './explore.ts';

type Holding = { display: Display; fontScale?: number; isTurned?: boolean; hasLongNames?: boolean };

/** How the phone or tablet is held, and how large its letters are. */
const HOLDINGS = {
  'on a phone': { display: DISPLAYS.phone, hasLongNames: true },
  'on a small phone with large letters': { display: DISPLAYS.small, fontScale: 1.3 },
  'on a tablet that lies sideways, with large letters': {
    display: DISPLAYS.tablet,
    fontScale: 1.3,
    isTurned: true,
  },
} satisfies Record<string, Holding>;

/** The names of real goods and customers are longer than those of the demo shop. */
const withLongNames = (answer: string): string =>
  answer.replace(/("(?:\w+_)?name":"[^"]{3,})"/g, '$1 Sugar Free Special"');

/** Parts that take about the same time. Each has test files of its own, so that they run in parallel. */
type Part = 'sales' | 'stock' | 'checkout';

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

/** What is opened: a page, or the checkout, which opens only with goods in the cart. */
type Place = { page: PageKey; label: string; name: string; goOn: (string | RegExp)[]; leaveOut?: RegExp };

const ADD = /^Add Kaju Katli/;
const CHECKOUT = /^Checkout/;

/** Pages that open within another page, and what is pressed there. The test of the outer page only looks at them. */
const INNER_PAGES: { page: PageKey; name: string; button: RegExp }[] = [
  { page: 'orders', name: 'the page for packers', button: /^Packing page$/ },
  { page: 'whatsapp', name: 'a chat', button: /^Sunita Sharma/ },
  { page: 'ads', name: 'the approvals of ads', button: /^Approvals/ },
  { page: 'godowns', name: 'the stock of a godown', button: /View Stock$/ },
];

function placesOf(part: Part): Place[] {
  const [{ key: page, label }] = PAGES.filter(({ key }) => key === 'pos') as [(typeof PAGES)[number]];
  if (part === 'checkout')
    return [{ page, label, name: 'the checkout', goOn: [ADD, /^Open cart/, CHECKOUT], leaveOut: /^Back$/ }];
  return PAGES.filter(({ key }) => STOCK.includes(key) === (part === 'stock')).flatMap((one) => [
    {
      page: one.key,
      label: one.label,
      name: `the page ${one.label}`,
      ...(one.key === page ? { goOn: [ADD], leaveOut: CHECKOUT } : { goOn: [] }),
    },
    ...INNER_PAGES.filter((inner) => inner.page === one.key).map(({ name, button }) => ({
      page: one.key,
      label: one.label,
      name,
      goOn: [button],
      // The menu of a chat covers the chat, without being a window of its own.
      leaveOut: /^(Back|Back to chats|More options)$/,
    })),
  ]);
}

/**
 * Opens each of these places and everything that can be opened from it. Whatever is there has to be readable, within reach and,
 * if it is a field, ready for typing.
 */
export function testPages(holding: keyof typeof HOLDINGS, part: Part): void {
  const { display, fontScale, isTurned, hasLongNames }: Holding = HOLDINGS[holding];
  const phone = new Phone({ staffId: OWNER, display, fontScale });
  before(async () => {
    await phone.open();
    if (hasLongNames) phone.line.alter = withLongNames;
  });
  after(() => phone.office && phone.close());
  for (const { page, label, name, goOn, leaveOut } of placesOf(part))
    test(`everything on ${name} can be read and reached ${holding}`, async () => {
      phone.office.shop.staff.find(({ id }) => id === OWNER)!.tabs = ['pos', page];
      const open = async (): Promise<void> => {
        if (phone.display.width !== display.width) await phone.turn();
        await phone.reset();
        // The name of a tab may end with the number of things that wait there.
        for (const step of [new RegExp(`^${label}(,|$)`), ...goOn]) await phone.press(step);
        await phone.closeKeyboard();
        if (isTurned) await phone.turn();
      };
      const explorer = new Explorer(phone, open, leaveOut);
      await explorer.explore(label);
      assert.ok(explorer.looks);
      const flaws = [...explorer.flaws].map(([flaw, way]) => `${flaw} (${way})`);
      assert.equal(flaws.join('\n'), '');
    });
}
