import { PAGES } from '../pages/pages';
import { filterModuleGroups, MODULE_GROUPS } from './moduleGroups';

const ALL = MODULE_GROUPS.flatMap(({ items }) => items.map(({ key }) => key));
const STRICT = ['subscriptions', 'online_payments', 'order_alerts', 'website'];

test.each<[string, Record<string, unknown>, string, string[]]>([
  ['the owner with nothing named', {}, 'Owner', []],
  ['a salesman with nothing named', {}, 'salesman', STRICT],
  ['one key for three pages', { page_orders: 0 }, 'owner', ['orders', 'shipping', 'fleet']],
  ['two tiles of one page', { page_clients: '0' }, 'owner', ['pay_in', 'party', 'suppliers']],
  ['a key held as text', { page_orders: '1' }, 'owner', []],
  ['a key without a value', { page_media: null }, 'owner', ['media']],
  ['pages of the home key for the owner', { page_dashboard: 0 }, 'owner', ['cashbank', 'ai_security']],
  ['and for a manager', { page_dashboard: 0 }, 'manager', ['cashbank', 'ai_security', ...STRICT]],
])('the missing tiles: %s', (_case, permissions, role, missing) => {
  const shown = filterModuleGroups(permissions, role).flatMap(({ items }) => items.map(({ key }) => key));
  expect(ALL.filter((key) => !shown.includes(key)).toSorted()).toEqual(missing.toSorted());
});

test('every page has a tile, except Home, the product boosts and the reviews', () => {
  const opened = MODULE_GROUPS.flatMap(({ items }) => items.map(({ page }) => page));
  const without = PAGES.filter(({ key }) => !opened.includes(key)).map(({ key }) => key);
  expect(without).toEqual(['dashboard', 'website_ads', 'reviews']);
});

test('a group without tiles is left out, and pages that need no permission stay', () => {
  const none = Object.fromEntries(PAGES.map(({ permission }) => [permission, 0]));
  const left = filterModuleGroups(none, 'packer').map(({ title, items }) => [
    title,
    items.map(({ key }) => key),
  ]);
  expect(left).toEqual([
    ['Sales & Money', ['scan']],
    ['Marketing & Team', ['account']],
  ]);
});
