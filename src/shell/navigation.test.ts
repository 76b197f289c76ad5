import {
  canGoBack,
  INITIAL_NAVIGATION,
  type Navigation,
  type NavigationEvent,
  navigationReducer,
  type StaffRights,
} from './navigation';
import { type PageKey, PAGES } from '../pages/pages';

const SALESMAN: StaffRights = { role: 'salesman', permissions: { page_pos: 1, page_salary: 0 } };
const PACKER: StaffRights = {
  role: 'packer',
  permissions: { page_orders: 1, page_pos: 0 },
  nav: { tabs: ['labels', 'orders', 'account'], default_page: 'orders' },
};

const rightsAre = (rights: StaffRights): NavigationEvent => ({ type: 'rights changed', rights });
const open = (...pages: PageKey[]): NavigationEvent[] => pages.map((to) => ({ type: 'navigate', to }));
const swipe = (to: PageKey): NavigationEvent => ({ type: 'swipe', to });
const asked = (page: PageKey, tab?: string): NavigationEvent => ({ type: 'asked for', page, tab });
const BACK: NavigationEvent = { type: 'back' };
const SIGNED_OUT: NavigationEvent = { type: 'signed out' };

const after = (...events: NavigationEvent[]): Navigation =>
  events.reduce(navigationReducer, INITIAL_NAVIGATION);

// The salesman's tabs: POS, Orders, Bills, Party, WhatsApp.
test.each<[string, NavigationEvent[], PageKey, PageKey[]]>([
  ['before anything is known', [], 'pos', []],
  ['landing where the office says', [rightsAre(PACKER)], 'orders', []],
  ['landing on the first tab', [rightsAre({ role: 'owner', permissions: { page_pos: 1 } })], 'dashboard', []],
  ['no landing while no rights are named', [rightsAre({ role: 'owner', permissions: {} })], 'pos', []],
  [
    'a cook whose rights nobody has named starts on a tab as well',
    [rightsAre({ role: 'factory_staff', permissions: {} })],
    'factory',
    [],
  ],
  ['landing again as long as nobody chose a page', [rightsAre(SALESMAN), rightsAre(PACKER)], 'orders', []],
  [
    'no landing once somebody chose a page, though it was the current one',
    [
      rightsAre(SALESMAN),
      ...open('pos'),
      rightsAre({ ...SALESMAN, nav: { tabs: [], default_page: 'bills' } }),
    ],
    'pos',
    [],
  ],
  ['a page', [rightsAre(SALESMAN), ...open('expenses')], 'expenses', ['pos']],
  ['the current page again', [rightsAre(SALESMAN), ...open('expenses', 'expenses')], 'expenses', ['pos']],
  ['back', [rightsAre(SALESMAN), ...open('expenses', 'bills'), BACK], 'expenses', ['pos']],
  ['back from a page with no history', [...open('expenses'), BACK, BACK], 'pos', []],
  ['back on the first tab', [rightsAre(SALESMAN), BACK], 'pos', []],
  [
    'back past the current page and closed ones',
    [
      rightsAre(SALESMAN),
      ...open('bills', 'orders', 'purchases', 'bills'),
      rightsAre({ role: 'salesman', permissions: { page_purchases: 0, page_orders: 0 } }),
      BACK,
    ],
    'pos',
    [],
  ],
  [
    'back to the first tab when all before is closed',
    [
      rightsAre(SALESMAN),
      ...open('purchases', 'expenses'),
      rightsAre({ role: 'salesman', permissions: { page_purchases: 0, page_pos: 0 } }),
      BACK,
    ],
    'orders',
    [],
  ],
  [
    'a closed page leads to the first tab',
    [rightsAre(SALESMAN), ...open('bills', 'salary')],
    'pos',
    ['pos', 'bills'],
  ],
  [
    'a strict page is closed also while no rights are named',
    [rightsAre({ role: 'salesman', permissions: {} }), ...open('online_payments')],
    'pos',
    ['pos'],
  ],
  [
    'the current page closes',
    [
      rightsAre(SALESMAN),
      ...open('expenses'),
      rightsAre({ role: 'salesman', permissions: { page_expenses: 0 } }),
    ],
    'pos',
    ['pos'],
  ],
  ['a swipe between tabs', [rightsAre(SALESMAN), swipe('orders')], 'orders', ['pos']],
  [
    'a swipe beneath a page that covers the tabs',
    [rightsAre(SALESMAN), ...open('expenses'), swipe('orders')],
    'expenses',
    ['pos'],
  ],
  ['a notification’s page', [rightsAre(SALESMAN), asked('bills')], 'bills', ['pos']],
  ['a notification of a closed page', [rightsAre(SALESMAN), asked('salary')], 'pos', ['pos']],
  [
    'orders that were announced as ads',
    [rightsAre(SALESMAN), asked('ads', 'order_support')],
    'orders',
    ['pos'],
  ],
  [
    'sign-out forgets the way back',
    [rightsAre(SALESMAN), ...open('bills', 'account'), SIGNED_OUT],
    'pos',
    [],
  ],
  [
    'the next person lands on their own page, wherever the last one was',
    [rightsAre(SALESMAN), ...open('bills'), SIGNED_OUT, rightsAre(PACKER)],
    'orders',
    [],
  ],
])('%s', (_case, events, current, history) => {
  const state = after(...events);
  expect(state.current).toBe(current);
  expect(state.history).toEqual(history);
});

test('the ads page opens with the tab that was asked for, and with its usual tab the next time', () => {
  const owner = rightsAre({ role: 'owner', permissions: {} });
  expect(after(owner, asked('ads', 'approvals'), asked('ads', 'approvals')).ads).toEqual({
    tab: 'approvals',
    asked: 2,
  });
  expect(after(owner, asked('ads', 'approvals'), BACK).ads.tab).toBe('studio');
});

test('the history holds the last 30 pages', () => {
  const pages = PAGES.map(({ key }) => key).filter((key) => key !== 'pos');
  const state = after(rightsAre({ role: 'owner', permissions: {} }), ...open(...pages.slice(0, 32)));
  expect(state.history).toEqual(pages.slice(1, 31));
  expect(state.visited).toHaveLength(33);
});

test('only pages that have been opened are kept', () => {
  const owner = rightsAre({ role: 'owner', permissions: { page_pos: 1 } });
  expect(after(owner).visited).toEqual(['dashboard']);
  expect(after(owner, ...open('orders'), BACK).visited).toEqual(['dashboard', 'orders']);
  expect(after(rightsAre({ role: 'owner', permissions: {} })).visited).toEqual(['pos']);
});

test('loading the same rights again changes nothing', () => {
  const state = after(rightsAre(PACKER));
  expect(navigationReducer(state, rightsAre(structuredClone(PACKER)))).toBe(state);
});

test.each<[string, NavigationEvent[], boolean]>([
  ['the first tab without a history', [rightsAre(SALESMAN)], false],
  ['another tab without a history', [rightsAre(PACKER)], true],
  ['the first tab with a history', [rightsAre(SALESMAN), ...open('bills', 'pos')], true],
  ['a history that is used up', [rightsAre(SALESMAN), ...open('bills', 'pos'), BACK, BACK], false],
])('the back button has somewhere to go: %s', (_case, events, expected) => {
  expect(canGoBack(after(...events))).toBe(expected);
});
