import { isFlagSet, recordOrEmpty } from '../records/rows';

/** A user's permissions: keys with the value 0 or 1. Copies on the phone may still have strings. */
export type PermissionMap = Record<string, unknown>;

export const parsePermissions = (sent: unknown): PermissionMap =>
  Object.fromEntries(
    Object.entries(recordOrEmpty(sent)).map(([key, value]) => [key, Number(isFlagSet(value))]),
  );

/** The permissions for pages, and who has them by default, that is, if the back office sends no value. */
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

const MANAGER_ROLES = ['owner', 'manager', 'admin'];

/** Whether the role manages other staff. */
export const isBoss = (role: string | null | undefined): boolean =>
  MANAGER_ROLES.includes(role?.toLowerCase() ?? '');

export const isGranted = (permissions: PermissionMap | null | undefined, key: string): boolean =>
  isFlagSet(permissions?.[key]);

/**
 * Whether a page is closed to the user because by default only the owner has its permission. Always false for other
 * pages, which the caller checks.
 */
export const strictDenied = (
  key: PageRight | undefined,
  permissions: PermissionMap | null | undefined,
  role: string | null | undefined,
): boolean =>
  !!key && PAGE_RIGHTS[key] === 'owner' && role?.toLowerCase() !== 'owner' && !isGranted(permissions, key);

/** Permissions of a role for users without a permission map. */
const ROLE_DEFAULTS = new Map<string, readonly string[]>([
  ['factory_staff', ['page_factory', 'page_inventory']],
  ['factory_manager', ['page_factory', 'page_inventory']],
  ['salesman', ['page_pos', 'page_orders', 'page_bills', 'page_whatsapp', 'page_clients']],
]);

/**
 * Whether the user has a permission. If the permission map is not empty, a missing key means no. (For most pages,
 * `canAccess` treats a missing key as yes.)
 */
export function checkPermission(
  permissions: PermissionMap | null | undefined,
  role: string | null | undefined,
  key: string,
): boolean {
  const lowerCaseRole = role?.toLowerCase() ?? '';
  if (lowerCaseRole === 'owner' || lowerCaseRole === 'manager') return true;
  if (permissions && Object.keys(permissions).length > 0) return isGranted(permissions, key);
  return ROLE_DEFAULTS.get(lowerCaseRole)?.includes(key) ?? true;
}
