import { checkPermission } from '../foundation/session/permissions';
import type { StaffUser } from '../foundation/session/staffRecord';

export type CardRights = {
  /** May bind codes. */
  isOwner: boolean;
  seesCosts: boolean;
};

export function rightsOf(user: StaffUser | null): CardRights {
  const role = user?.role?.toLowerCase() ?? '';
  const isOwner = role === 'owner' || role === 'admin';
  return {
    isOwner,
    seesCosts: isOwner || (!!user && checkPermission(user.permissions, role, 'view_cost_price')),
  };
}
