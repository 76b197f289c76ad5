import { idOf, isRecord, recordIn } from '../records/rows';
import { textOf, writtenOf } from '../texts/text';
import type { PermissionMap } from './permissions';

/** The signed-in person's record. */
export type StaffUser = {
  salesman_id: number | string;
  username: string;
  role: string;
  /** Empty as long as the back office has named none that can be read. */
  permissions: PermissionMap;
  /** The bottom tabs and the first page that the back office chose for the person; empty when it leaves both to the app. */
  nav: { tabs: string[]; default_page: string };
  /** The token was "over" the moment it was issued: the phone's clock is wrong and ends no sign-in. */
  clock_is_wrong?: boolean;
};

const textsIn = (value: unknown): string[] => (Array.isArray(value) ? value.map(writtenOf) : []);

/**
 * Reads a person's record as it came or was stored, whole; null where there is none. The whole app stands on it and
 * nobody can sign out without the app, so that an odd field counts as a missing one.
 */
export function staffUserOf(value: unknown): StaffUser | null {
  if (!isRecord(value)) return null;
  const nav = recordIn(value.nav);
  return {
    ...value,
    salesman_id: idOf(value.salesman_id),
    username: textOf(value.username),
    role: textOf(value.role),
    permissions: recordIn(value.permissions),
    nav: { tabs: textsIn(nav.tabs), default_page: textOf(nav.default_page) },
    clock_is_wrong: value.clock_is_wrong === true || undefined,
  };
}
