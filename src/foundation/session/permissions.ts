import { isOne } from '../records/rows';

/** What a person may do: permission keys at 0 or 1, which the back office sends as numbers or texts. */
export type PermissionMap = Record<string, unknown>;

/** Keys that anybody but the owner must hold explicitly; for all others a missing key says nothing. */
export const STRICT_PERMS: ReadonlySet<string> = new Set([
  'page_subscriptions',
  'page_sale_return',
  'page_online_payments',
  'page_website',
  'page_order_alerts',
]);

const BOSSES = ['owner', 'manager', 'admin'];

/** Whoever says what others do. */
export const isBoss = (role: string | null | undefined): boolean =>
  BOSSES.includes(role?.toLowerCase() ?? '');

export const isGranted = (permissions: PermissionMap | null | undefined, key: string): boolean =>
  isOne(permissions?.[key]);

/** Whether a strict key keeps this person out. Keys that are not strict are judged by the caller. */
export const strictDenied = (
  key: string | null | undefined,
  permissions: PermissionMap | null | undefined,
  role: string | null | undefined,
): boolean =>
  !!key && STRICT_PERMS.has(key) && role?.toLowerCase() !== 'owner' && !isGranted(permissions, key);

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
