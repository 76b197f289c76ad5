import { createContext } from 'react';
import {
  isGranted,
  type PageRight,
  type PermissionMap,
  strictDenied,
} from '../foundation/session/permissions';
import { PAGE_BY_KEY, type PageKey } from './pages';

export type Rights = {
  /** Empty until the back office has sent some. */
  permissions: PermissionMap;
  role?: string;
};

/** Rights of the signed-in person. */
export const OwnRightsContext = createContext<Rights>({ permissions: {} });

const isOwner = (role: string | undefined): boolean => role?.toLowerCase() === 'owner';

/**
 * Whether a person's rights include a permission. If the back office sends no value for it, `PAGE_RIGHTS` tells
 * whether everybody has it or only the owner.
 */
const hasPermission = (permission: PageRight | undefined, { permissions, role }: Rights): boolean =>
  !permission ||
  (!strictDenied(permission, permissions, role) &&
    (!(permission in permissions) || isGranted(permissions, permission)));

export function canAccess(page: PageKey, rights: Rights): boolean {
  const { ownerOnly, permission } = PAGE_BY_KEY[page];
  return (!ownerOnly || isOwner(rights.role)) && hasPermission(permission, rights);
}

/** Whether a page may be one of a person's bottom tabs. Some pages need another permission for that. */
export function canBeTab(page: PageKey, rights: Rights): boolean {
  return canAccess(page, rights) && hasPermission(PAGE_BY_KEY[page].tabPermission, rights);
}
