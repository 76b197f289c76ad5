import { PAGES } from '../pages/pages';
import { accountMenu } from './accountMenu';

const titles = (...menu: Parameters<typeof accountMenu>): string[] =>
  accountMenu(...menu).flatMap(({ items }) => items.map(({ title }) => title));

const everything = titles({}, 'owner');
const hiddenFrom = (role: string, permissions: Record<string, unknown> = {}): string[] => {
  const seen = titles(permissions, role);
  return everything.filter((title) => !seen.includes(title));
};

test('every page has a tile, except the fleet map and My Account itself', () => {
  const opened = accountMenu({}, 'owner').flatMap(({ items }) => items.map(({ targetPage }) => targetPage));
  const without = PAGES.filter(({ key }) => !opened.includes(key)).map(({ key }) => key);
  expect(without).toEqual(['fleet', 'account']);
});

const STRICT = ['Subscriptions', 'Online Payments', 'Order Alerts'];

test.each([
  ['salesman', {}, [...STRICT, 'Home', 'Website', 'Team HRM']],
  ['Manager', {}, [...STRICT, 'Home', 'Website']],
  ['manager', { page_subscriptions: '1' }, ['Online Payments', 'Order Alerts', 'Home', 'Website']],
  ['owner', { page_labels: 0 }, ['Labels', 'Gift Wishes']],
  ['owner', { page_products: '0' }, ['Products Catalog', 'Product Reviews & Ratings']],
  ['owner', { page_salary: 0 }, ['My Salary Account', 'Team HRM']],
])('a %s with the permissions %j does not see these tiles', (role, permissions, hidden) => {
  expect(hiddenFrom(role, permissions)).toEqual(hidden);
});

test.each([
  ['salary', ['My Salary Account']],
  [' QR ', ['UPI Payment QR', 'Scan & Find', 'Labels', 'Gift Wishes']],
  ['out of stock', ['Online Payments']],
  ['nothing like it', []],
])('a search for "%s" finds these tiles', (search, found) => {
  expect(titles({}, 'owner', search).toSorted()).toEqual(found.toSorted());
});

test('a search for a section finds all its tiles', () => {
  const found = accountMenu({}, 'owner', 'sales');
  expect(found.map(({ title, items }) => [title, items.length])).toEqual([
    ['Sales & Billing', 9],
    ['Money & Accounts', 1],
    ['Marketing', 1],
  ]);
});

test('a section is shown where its first visible tile would be', () => {
  expect(accountMenu({}, 'owner', 'grade').map(({ title }) => title)).toEqual([
    'Stock & Production',
    'Sales & Billing',
  ]);
});
