import { isOne } from '../records/rows';

/** What a person may do: permission keys at 0 or 1, which the back office sends as numbers or texts. */
export type PermissionMap = Record<string, unknown>;

/** The rights that open pages, and who has one as long as the back office does not name it. */
const PAGE_RIGHTS = {
  page_ads: 'everybody',
  page_analytics: 'everybody',
  page_bills: 'everybody',
  page_clients: 'everybody',
  page_dashboard: 'everybody',
  page_expenses: 'everybody',
  page_factory: 'everybody',
  page_godowns: 'everybody',
  page_instagram: 'everybody',
  page_labels: 'everybody',
  page_media: 'everybody',
  page_online_payments: 'owner',
  page_order_alerts: 'owner',
  page_orders: 'everybody',
  page_payment_qr: 'everybody',
  page_pos: 'everybody',
  page_products: 'everybody',
  page_purchases: 'everybody',
  page_salary: 'everybody',
  page_sale_return: 'owner',
  page_scan: 'everybody',
  page_subscriptions: 'owner',
  page_website: 'owner',
  page_whatsapp: 'everybody',
} as const;

export type PageRight = keyof typeof PAGE_RIGHTS;

const BOSSES = ['owner', 'manager', 'admin'];

/** Whoever says what others do. */
export const isBoss = (role: string | null | undefined): boolean =>
  BOSSES.includes(role?.toLowerCase() ?? '');

export const isRider = (role: string | null | undefined): boolean => role?.toLowerCase() === 'delivery_boy';

export const isGranted = (permissions: PermissionMap | null | undefined, key: string): boolean =>
  isOne(permissions?.[key]);

/** Whether a person lacks a right that only the owner has unasked. Other rights are judged by the caller. */
export const strictDenied = (
  key: PageRight | undefined,
  permissions: PermissionMap | null | undefined,
  role: string | null | undefined,
): boolean =>
  !!key && PAGE_RIGHTS[key] === 'owner' && role?.toLowerCase() !== 'owner' && !isGranted(permissions, key);

/** What a role may do as long as the back office has named no permissions for the person. */
const ROLE_DEFAULTS = new Map<string, readonly string[]>([
  ['factory_staff', ['page_factory', 'page_inventory']],
  ['factory_manager', ['page_factory', 'page_inventory']],
  ['salesman', ['page_pos', 'page_orders', 'page_bills', 'page_whatsapp', 'page_clients']],
]);

/**
 * Whether a person may do what a key names. Unlike the shell's rule for pages, a key missing from a
 * map that holds others is refused.
 */
export function checkPermission(
  permissions: PermissionMap | null | undefined,
  role: string | null | undefined,
  key: string,
): boolean {
  const known = role?.toLowerCase() ?? '';
  if (known === 'owner' || known === 'manager') return true;
  if (permissions && Object.keys(permissions).length > 0) return isGranted(permissions, key);
  return ROLE_DEFAULTS.get(known)?.includes(key) ?? true;
}
