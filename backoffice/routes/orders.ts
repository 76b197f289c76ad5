import { Refusal } from '../refusal.ts';
import type { Actions } from '../server.ts';
import { refuseStaleRates } from './catalogue.ts';
import { rememberCustomer } from './customers.ts';

export const orders: Actions = {
  kq_save_order: ({ shop, fields }) => {
    const cart = JSON.parse(fields.cart || '[]') as unknown[];
    if (!cart.length) throw new Refusal('The order has no items.');
    refuseStaleRates(shop, fields);
    const id = 7200 + shop.counterOrders.length + 1;
    shop.counterOrders.push({ id, fields, prints: 0 });
    rememberCustomer(shop, fields);
    return {
      order_id: id,
      tracking_url: `https://demo.example/track/${id}`,
      ...(fields.location_pending === '1' && { location_request: { via: 'whatsapp', sent: true } }),
    };
  },
  kq_trigger_order_print: ({ shop, fields }) => {
    const order = shop.counterOrders.find(({ id }) => id === Number(fields.order_id));
    if (!order) throw new Refusal('Order not found.');
    order.prints++;
  },
};
