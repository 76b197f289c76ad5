import { isRecord, recordOrEmpty } from '../records/rows';
import { num } from '../texts/numbers';
import { primitiveText, textOf } from '../texts/text';
import { type PermissionMap, parsePermissions } from './permissions';

/** Record of the signed-in user. */
export type StaffUser = {
  salesman_id: number;
  username: string;
  role: string;
  /** Empty if the back office has sent none that can be read. */
  permissions: PermissionMap;
  /** Bottom tabs and start page that the back office has chosen for this user. Empty if the app decides. */
  nav: { tabs: string[]; default_page: string };
  /** The token seemed to be expired when it was issued, so the phone's clock is wrong. Expiry is then not checked. */
  clock_is_wrong?: boolean;
};

const toStrings = (value: unknown): string[] => (Array.isArray(value) ? value.map(primitiveText) : []);

/**
 * Parses a user's record from the back office or the phone's storage. Null if it is no object. Fields of the wrong type
 * count as missing instead of throwing, as the app could otherwise not start, and the user could not even sign out.
 */
export function parseStaffUser(value: unknown): StaffUser | null {
  if (!isRecord(value)) return null;
  const nav = recordOrEmpty(value.nav);
  return {
    ...value,
    salesman_id: num(value.salesman_id),
    username: textOf(value.username),
    role: textOf(value.role),
    permissions: parsePermissions(value.permissions),
    nav: { tabs: toStrings(nav.tabs), default_page: textOf(nav.default_page) },
    clock_is_wrong: value.clock_is_wrong === true || undefined,
  };
}
