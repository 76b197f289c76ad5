import { canAccess } from './access';
import { type PageKey, PAGES } from './pages';
import { getLandingPage, getVisibleTabs } from '../shell/tabs';

type Rights = [role: string | undefined, permissions: Record<string, unknown>];

/** The keys of all pages that a person may not open. */
const closedTo = ([role, permissions]: Rights): PageKey[] =>
  PAGES.map(({ key }) => key).filter((key) => !canAccess(key, { role, permissions }));

const STRICT: PageKey[] = ['subscriptions', 'online_payments', 'order_alerts', 'website'];

test.each<[string, Rights, PageKey[]]>([
  ['the owner with nothing named', ['owner', {}], []],
  ['the owner however written', ['OwNer', {}], []],
  ['a word that only looks like the owner', [' owner', {}], ['dashboard', ...STRICT]],
  ['anybody else with nothing named', ['salesman', {}], ['dashboard', ...STRICT]],
  ['nobody yet', [undefined, {}], ['dashboard', ...STRICT]],
  ['a map that names other keys only', ['manager', { page_pos: 1 }], ['dashboard', ...STRICT]],
  [
    'strict keys held, once as text',
    [
      'manager',
      { page_subscriptions: '1', page_online_payments: 1, page_order_alerts: true, page_website: 1 },
    ],
    ['dashboard'],
  ],
  ['strict keys that the owner lacks', ['owner', { page_subscriptions: 1 }], []],
  ['a strict key at 0 for the owner', ['owner', { page_website: 0 }], ['website']],
  ['the counter closed to everybody', ['owner', { page_pos: '0' }], ['pos']],
  ['no value', ['owner', { page_bills: null }], ['bills']],
  ['a word for a value', ['owner', { page_bills: 'yes' }], ['bills']],
  ['a manager with the home key', ['manager', { page_dashboard: 1 }], ['dashboard', ...STRICT]],
  ['the home key at 0', ['owner', { page_dashboard: 0 }], ['dashboard', 'ai_security', 'cash_bank']],
  ['orders', ['owner', { page_orders: 0 }], ['orders', 'fleet', 'shipping']],
  ['labels', ['owner', { page_labels: 0 }], ['labels', 'gifts']],
  ['parties', ['owner', { page_clients: 0 }], ['party', 'payment_in']],
  ['purchases', ['owner', { page_purchases: 0 }], ['purchases', 'payment_out']],
  ['products', ['owner', { page_products: 0 }], ['products', 'reviews']],
  ['ads', ['owner', { page_ads: 0 }], ['ads', 'website_ads']],
  ['social posts', ['owner', { page_instagram: 0 }], ['instagram', 'google_posts']],
  ['scanning, which is closed as a tab only', ['owner', { page_scan: 0 }], []],
])('closed pages: %s', (_case, rights, closed) => {
  expect(closedTo(rights).toSorted()).toEqual(closed.toSorted());
});

test('all pages but Scan and My Account need a permission', () => {
  expect(PAGES.filter((page) => !('permission' in page)).map(({ key }) => key)).toEqual(['scan', 'account']);
});

const ZEROS = Object.fromEntries(PAGES.flatMap(({ permission }) => (permission ? [[permission, 0]] : [])));

test.each<[string, Rights, string[] | undefined, PageKey[]]>([
  ['the owner', ['owner', {}], undefined, ['dashboard', 'pos', 'orders', 'bills', 'party']],
  ['a salesman', ['salesman', {}], [], ['pos', 'orders', 'bills', 'party', 'whatsapp']],
  ['no role', [undefined, {}], [], ['pos', 'orders', 'bills', 'party', 'whatsapp']],
  ['factory', ['Factory_Staff', {}], [], ['factory', 'godowns', 'purchases', 'products', 'labels']],
  ['factory manager', ['factory_manager', {}], [], ['factory', 'godowns', 'purchases', 'products', 'labels']],
  ['a rider', ['delivery_boy', {}], [], ['orders', 'payment_qr', 'salary', 'whatsapp', 'party']],
  [
    'unlisted pages in the free places, in the order of the page table',
    ['salesman', { ...ZEROS, page_pos: 1, page_orders: 1 }],
    [],
    ['pos', 'orders', 'fleet', 'shipping', 'scan'],
  ],
  ['only My Account left', ['salesman', { ...ZEROS, page_scan: 0 }], [], ['account']],
  [
    'the office choice without what is closed',
    ['manager', {}],
    ['orders', 'dashboard', 'pos'],
    ['orders', 'pos'],
  ],
  ['a strict page chosen, key missing', ['manager', {}], ['website', 'subscriptions', 'bills'], ['bills']],
  [
    'only closed or unknown pages chosen',
    ['packer', {}],
    ['website', 'attic', ''],
    ['pos', 'orders', 'bills', 'party', 'whatsapp'],
  ],
  [
    'one chosen twice, and My Account',
    ['packer', {}],
    ['orders', 'orders', 'account'],
    ['orders', 'account'],
  ],
  [
    'seven chosen',
    ['owner', {}],
    ['salary', 'ads', 'media', 'scan', 'bills', 'pos', 'orders'],
    ['salary', 'ads', 'media', 'scan', 'bills'],
  ],
])('tabs: %s', (_case, [role, permissions], tabs, shown) => {
  const nav = tabs && { tabs, default_page: '' };
  expect(getVisibleTabs(permissions, role, nav).map(({ key }) => key)).toEqual(shown);
});

test.each<[string, string, PageKey | undefined]>([
  ['the office choice', 'bills', 'bills'],
  ['a choice that is no tab', 'salary', 'pos'],
  ['none chosen', '', 'pos'],
])('landing page: %s', (_case, default_page, landing) => {
  const tabs = getVisibleTabs({}, 'salesman');
  expect(getLandingPage(tabs, { tabs: [], default_page })).toBe(landing);
});
