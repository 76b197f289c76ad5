import { onIncomingOrder } from '../../ringing/notificationEvents';
import { startIncomingOrderRing } from '../../ringing/rings';
import { haptics } from '../../platform/haptics';
import type { Order, OrderItem } from '../../foundation/records/orderRecords';
import { clock } from '../../platform/clock';

const line = (id: number, item: Pick<OrderItem, 'product_name' | 'quantity' | 'price_per_unit'>) => ({
  ...item,
  id,
  order_id: 101,
  product_id: 0,
  weight_label: '500g',
  subtotal: item.quantity * item.price_per_unit,
  is_new_addition: false,
});

/** For a shop without orders, so that its phone can be tried all the same. */
const demoOrder = (): Order => ({
  id: 101,
  order_no: 'ORD-101',
  status: 'pending',
  channel: 'website',
  total_amount: 1450,
  subtotal: 1450,
  delivery_charge: 0,
  discount: 0,
  payment_mode: 'upi',
  payment_status: 'paid',
  created_at: new Date(clock.now()).toISOString(),
  delivery_address: 'Main Market, Kalvora Sweets, Shop #12 (Near Bus Stand)',
  customer_id: 1,
  customer_name: 'Ramesh Kumar',
  customer_mobile: '9876543210',
  notify_receiver: false,
  priority: 'normal',
  order_type: 'delivery',
  isTrial: true,
  items: [
    line(1, { product_name: 'Premium California Almonds', quantity: 2, price_per_unit: 450 }),
    line(2, { product_name: 'Kaju W240 King Size', quantity: 1, price_per_unit: 550 }),
  ],
});

/** Rings as for a new order, so that staff know that they will hear one. */
export function ringForTest(order: Order = demoOrder()): void {
  haptics.success();
  onIncomingOrder.tell(order);
  startIncomingOrderRing(order);
}
