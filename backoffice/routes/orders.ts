import { move, type OrderRow, orderOfForm } from '../orders.ts';
import { Refusal } from '../refusal.ts';
import type { Actions, Paths } from '../server.ts';
import type { Shop, Staff } from '../shop.ts';
import { refuseStaleRates } from './catalogue.ts';
import { rememberCustomer } from './customers.ts';

/** How the lists send an order; what happened to it stands in its detail. */
const inList = ({ fields: _form, prints: _prints, timeline: _timeline, ...order }: OrderRow) => order;

const DONE = ['delivered', 'picked_up', 'cancelled'];

function listOf(shop: Shop, { status = 'all', search = '', limit }: Record<string, string>) {
  const wanted = search.toLowerCase();
  return shop.orders
    .filter(
      (order) =>
        status === 'all' || (status === 'active' ? !DONE.includes(order.status) : order.status === status),
    )
    .filter((order) =>
      [order.order_no, order.customer_name, order.customer_mobile, order.delivery_address ?? ''].some(
        (text) => text.toLowerCase().includes(wanted),
      ),
    )
    .slice(0, Number(limit) || undefined)
    .map(inList);
}

function orderWith(shop: Shop, id: unknown): OrderRow {
  const order = shop.orders.find((one) => one.id === Number(id));
  if (!order) throw new Refusal('Order not found.', 404);
  return order;
}

/** From which statuses each step may be taken. */
const STEPS: Record<string, string[]> = {
  preparing: ['pending', 'confirmed', 'preparing'],
  ready: ['preparing'],
  out_for_delivery: ['ready'],
  delivered: ['ready', 'out_for_delivery', 'rider_arrived'],
};

const MAY_TAKE_OVER = ['owner', 'manager'];

/** Until an order is packed only its holder goes on with it, unless somebody senior takes it over. */
function refuseIfHeld(order: OrderRow, person: Staff): void {
  const { assigned_to: holder, assigned_staff_name: name, status } = order;
  const isFree = !holder || holder === person.id || !STEPS.preparing!.includes(status);
  if (isFree || MAY_TAKE_OVER.includes(person.role)) return;
  throw new Refusal(`${name} is packing this order.`, 409, { held_by_name: name });
}

export const orders: Actions = {
  kq_save_order: ({ shop, fields }) => {
    const cart = JSON.parse(fields.cart || '[]') as unknown[];
    if (!cart.length) throw new Refusal('The order has no items.');
    refuseStaleRates(shop, fields);
    const order = orderOfForm(shop, fields);
    shop.orders.unshift(order);
    rememberCustomer(shop, fields);
    return {
      order_id: order.id,
      tracking_url: `https://demo.example/track/${order.id}`,
      ...(fields.location_pending === '1' && { location_request: { via: 'whatsapp', sent: true } }),
    };
  },
  kq_get_orders: ({ shop, fields }) => listOf(shop, fields),
  kq_trigger_order_print: ({ shop, fields }) => {
    orderWith(shop, fields.order_id).prints++;
  },
};

export const orderPaths: Paths = {
  'GET /orders': ({ shop, fields }) => listOf(shop, fields),
  'GET /orders/:id': ({ shop, fields }) => {
    const { timeline, edits, refunds, items, ...order } = orderWith(shop, fields.id);
    return { order: inList({ ...order, timeline, edits, refunds, items }), items, timeline, edits, refunds };
  },
  'POST /orders/:id/status': ({ shop, staff, fields, body }) => {
    const order = orderWith(shop, fields.id);
    const status = String(body.status);
    refuseIfHeld(order, staff);
    // A repeated step has done its work already; taking an order over has not.
    if (order.status === status && (status !== 'preparing' || order.assigned_to === staff.id)) return null;
    if (!STEPS[status]?.includes(order.status))
      throw new Refusal(`Order ${order.order_no} is ${order.status.replaceAll('_', ' ')} by now.`);
    if (body.packing_photo_url) order.packing_photo_url = String(body.packing_photo_url);
    if (body.collected_via === 'cash' || body.collected_via === 'upi')
      order.payment_mode = body.collected_via === 'upi' ? 'UPI' : 'Cash';
    move(order, status, staff);
    return null;
  },
};
