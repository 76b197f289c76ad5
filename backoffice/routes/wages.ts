import { announceAdvance } from '../pushes.ts';
import { isOwnerOrManager, Refusal, requirePermission } from '../refusal.ts';
import type { Actions } from '../server.ts';
import { advanceRow, wageAccount } from '../wages.ts';

/** Everybody sees their own wages. The owner and managers also see those of all others. */
export const wages: Actions = {
  kq_get_staff_account_details: (call) => {
    requirePermission('page_salary', call);
    const { shop, staff } = call;
    const own = wageAccount(shop, staff);
    if (!isOwnerOrManager(staff)) return own;
    return {
      ...own,
      is_manager: 1,
      pending_approvals: shop.advances.toReversed().map((advance) => {
        const asker = shop.staff.find(({ id }) => id === advance.staffId);
        return {
          ...advanceRow(advance),
          staff_name: asker?.name,
          staff_role: asker?.role,
          staff_mobile: asker?.mobile,
        };
      }),
      team_summary: shop.staff.filter(({ role }) => role !== 'owner').map((one) => wageAccount(shop, one)),
    };
  },
  kq_submit_advance_request: (call) => {
    requirePermission('page_salary', call);
    const { shop, staff, fields, at } = call;
    const amount = Number(fields.amount);
    if (!(amount > 0)) throw new Refusal('Enter an amount above 0.');
    shop.advances.push({
      id: (shop.advances.at(-1)?.id ?? 0) + 1,
      staffId: staff.id,
      amount,
      reason: fields.reason ?? '',
      at,
      status: 'pending',
      decidedAt: 0,
    });
    announceAdvance(shop, staff, amount);
    return { message: 'The owner has your request.' };
  },
  kq_approve_advance_request: ({ shop, staff, fields }) => {
    if (!isOwnerOrManager(staff)) throw new Refusal('Only the owner or a manager decides on advances.', 403);
    const advance = shop.advances.find(({ id }) => id === Number(fields.request_id));
    if (!advance) throw new Refusal('This request is gone.');
    if (advance.status !== 'pending') throw new Refusal(`This request is ${advance.status} already.`);
    advance.status = fields.advance_action === 'approve' ? 'approved' : 'rejected';
    advance.decidedAt = Date.now();
    return { message: `Advance ${advance.status}.` };
  },
};
