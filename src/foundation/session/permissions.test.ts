import { checkPermission, strictDenied } from './permissions';

const POS_ONLY = { page_pos: '1' };

test.each([
  ['owner', { page_pos: 0 }, 'page_pos', true],
  ['MANAGER', { page_pos: 0 }, 'make_batch', true],
  ['salesman', POS_ONLY, 'page_pos', true],
  ['salesman', POS_ONLY, 'page_orders', false],
  ['factory_manager', { make_batch: 'yes' }, 'make_batch', false],
  ['Salesman', {}, 'page_bills', true],
  ['salesman', {}, 'page_factory', false],
  ['factory_manager', null, 'page_inventory', true],
  ['factory_staff', {}, 'page_pos', false],
  ['delivery_boy', {}, 'page_factory', true],
  [undefined, undefined, 'page_factory', true],
])('%s with %j may %s: %s', (role, permissions, key, expected) => {
  expect(checkPermission(permissions, role, key)).toBe(expected);
});

test.each<[...Parameters<typeof strictDenied>, boolean]>([
  ['page_website', { page_website: '1' }, 'salesman', false],
  ['page_website', { page_website: '0' }, 'salesman', true],
  ['page_website', {}, 'manager', true],
  ['page_website', undefined, undefined, true],
  ['page_website', {}, 'Owner', false],
  ['page_website', {}, 'owner ', true],
  ['page_pos', { page_pos: 0 }, 'salesman', false],
  [undefined, {}, 'salesman', false],
])('%s with %j is closed to %s: %s', (key, permissions, role, expected) => {
  expect(strictDenied(key, permissions, role)).toBe(expected);
});
