import { checkPermission } from '../foundation/session/permissions';
import type { StaffUser } from '../foundation/session/staffRecord';

export type ProductCardRights = ReturnType<typeof productCardRights>;

export function productCardRights(user: StaffUser | null) {
  const role = user?.role?.toLowerCase() ?? '';
  const isOwner = role === 'owner' || role === 'admin';
  return {
    /** Owners and admins, who may assign barcodes. */
    isOwner,
    seesCosts: isOwner || (!!user && checkPermission(user.permissions, role, 'view_cost_price')),
  };
}
