import { Refusal } from '../refusal.ts';
import type { Paths } from '../server.ts';
import { cancelOrder, requireOpenOrder, requireOrder } from './orders.ts';

const OUTCOMES = { approve: 'approved', reject: 'rejected', resolve: 'resolved' } as const;

export const supportRequestPaths: Paths = {
  'GET /orders/support-requests': ({ shop }) =>
    shop.supportRequests
      .filter(({ status }) => status === 'pending')
      .map((request) => {
        const order = requireOrder(shop, request.order_id);
        return {
          ...request,
          order_total: order.total_amount,
          order_status_now: order.status,
          payment_mode: order.payment_mode,
          customer_name: order.customer_name,
          customer_mobile: order.customer_mobile,
        };
      }),
  'POST /orders/support-requests/:id/decide': (call) => {
    const { shop, fields, body } = call;
    const request = shop.supportRequests.find(({ id }) => id === Number(fields.id));
    if (request?.status !== 'pending') throw new Refusal('Somebody has answered this request already.');
    const order = requireOrder(shop, request.order_id);
    const action = body.action as keyof typeof OUTCOMES;
    if (action === 'approve')
      cancelOrder(
        call,
        requireOpenOrder({ shop, fields: { id: String(order.id) } }),
        'Cancelled on the customer’s request',
      );
    request.status = OUTCOMES[action];
    const isRefunded = action === 'approve' && order.refunds.length > 0;
    return {
      message: `The customer was told on WhatsApp.${isRefunded ? ' The refund waits for the owner.' : ''}`,
    };
  },
};
