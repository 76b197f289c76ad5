import type { PermissionMap } from '../foundation/session/permissions';
import type { StaffUser } from '../foundation/session/staffRecord';
import { canBeTab } from '../pages/access';
import { type Page, PAGE_BY_KEY, type PageKey, PAGES } from '../pages/pages';

const MAX_TABS = 5;

/** Undefined until the back office has been asked. */
export type TabPreferences = StaffUser['nav'] | undefined;

const COUNTER_ORDER: PageKey[] = [
  'pos',
  'orders',
  'bills',
  'party',
  'whatsapp',
  'factory',
  'purchases',
  'products',
  'labels',
  'godowns',
  'ads',
  'analytics',
  'salary',
  'payment_qr',
  'media',
  'expenses',
  'payment_in',
  'payment_out',
];
const FACTORY_ORDER: PageKey[] = [
  'factory',
  'godowns',
  'purchases',
  'products',
  'labels',
  'orders',
  'bills',
  'party',
  'whatsapp',
  'salary',
  'pos',
];

/** The most useful pages for each role, used until the back office has chosen the person's tabs. */
const ROLE_ORDERS = new Map<string | undefined, PageKey[]>([
  ['owner', ['dashboard', ...COUNTER_ORDER, 'cash_bank']],
  ['factory_staff', FACTORY_ORDER],
  ['factory_manager', FACTORY_ORDER],
  ['delivery_boy', ['orders', 'payment_qr', 'salary', 'whatsapp', 'party', 'pos']],
]);

/** The person's bottom tabs, at most five. There is always at least one, because everybody may open My Account. */
export function getVisibleTabs(
  permissions: PermissionMap | undefined,
  role: string | undefined,
  nav?: TabPreferences,
): Page[] {
  const rights = { permissions: permissions ?? {}, role };
  const allowed = PAGES.filter(({ key }) => canBeTab(key, rights));

  const chosen = [...new Set(nav?.tabs)].flatMap((key) => allowed.filter((page) => page.key === key));
  if (chosen.length > 0) return chosen.slice(0, MAX_TABS);

  const order = ROLE_ORDERS.get(role?.toLowerCase()) ?? COUNTER_ORDER;
  const ranked = order.map((key) => PAGE_BY_KEY[key]).filter((page) => allowed.includes(page));
  return [...new Set([...ranked, ...allowed])].slice(0, MAX_TABS);
}

/** The page on which the person starts: the back office's choice if it is one of the tabs, otherwise the first tab. */
export const getLandingPage = (tabs: readonly Page[], nav?: TabPreferences): PageKey | undefined =>
  (tabs.find(({ key }) => key === nav?.default_page) ?? tabs[0])?.key;
