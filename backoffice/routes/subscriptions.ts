import { orderItemsText } from '../orders.ts';
import { Refusal, requirePermission } from '../refusal.ts';
import type { Call, Paths } from '../server.ts';
import { updateDeliveryDates } from '../subscriptions.ts';

/** These paths answer a missing right with 401, the status of an expired login. */
const requirePageRight = (call: Call): void => requirePermission('page_subscriptions', call, 401);

export const subscriptionPaths: Paths = {
  'GET /subscriptions': (call) => {
    requirePageRight(call);
    return updateDeliveryDates(call.shop.subscriptions);
  },
  'GET /subscriptions/dispatch': (call) => {
    requirePageRight(call);
    const { orders, subscriptions } = call.shop;
    const active = updateDeliveryDates(subscriptions).filter(({ status }) => status === 'active');
    const nextDate = active.map((row) => row.next_delivery_date).sort()[0];
    return {
      orders: orders
        .filter(({ source }) => source === 'subscription')
        // Oldest first, because the first slot of the day was ordered first.
        .toReversed()
        .map((order) => ({
          id: order.id,
          customer_name: order.customer_name,
          customer_mobile: order.customer_mobile,
          items_summary: orderItemsText(order),
          payment_mode: order.payment_mode,
          payment_status: order.payment_status === 'paid' ? 'Paid' : '',
          address: order.delivery_address,
          status: order.status,
          total: order.total_amount,
          slot: order.delivery_slot_label ?? 'ASAP',
        })),
      due_next: active.filter((row) => row.next_delivery_date === nextDate),
      next_date: nextDate,
    };
  },
  'POST /subscriptions/group/update': (call) => {
    requirePageRight(call);
    const { ids, status } = call.body as { ids: unknown[]; status: 'active' | 'paused' };
    if (!['active', 'paused'].includes(status)) throw new Refusal('Unknown status.');
    const rows = call.shop.subscriptions.filter(({ id }) => ids.map(Number).includes(id));
    if (!rows.length || rows.some((row) => row.status === 'cancelled'))
      throw new Refusal('The customer has cancelled this plan.');
    for (const row of rows) row.status = status;
  },
};
