import { createContext } from 'react';
import {
  isGranted,
  type PageRight,
  type PermissionMap,
  strictDenied,
} from '../foundation/session/permissions';
import { PAGE_BY_KEY, type PageKey } from './pages';

export type Rights = {
  /** Empty as long as the back office has named nothing. */
  permissions: PermissionMap;
  role?: string;
};

/** Those of the signed-in person. */
export const OwnRights = createContext<Rights>({ permissions: {} });

const isOwner = (role: string | undefined): boolean => role?.toLowerCase() === 'owner';

/**
 * Whether a page that asks for this key is open. A key that the map does not name is open to
 * everybody, unless it is the owner's.
 */
const opens = (permission: PageRight | undefined, { permissions, role }: Rights): boolean =>
  !permission ||
  (!strictDenied(permission, permissions, role) &&
    (!(permission in permissions) || isGranted(permissions, permission)));

/** Whether a person may be on a page. */
export function canAccess(page: PageKey, rights: Rights): boolean {
  const { ownerOnly, permission } = PAGE_BY_KEY[page];
  return (!ownerOnly || isOwner(rights.role)) && opens(permission, rights);
}

/** Whether a page may be one of a person's bottom tabs, which for some takes a key of its own. */
export function canBeTab(page: PageKey, rights: Rights): boolean {
  return canAccess(page, rights) && opens(PAGE_BY_KEY[page].tabPermission, rights);
}
