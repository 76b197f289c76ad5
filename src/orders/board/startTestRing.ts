import { onIncomingOrder } from '../../ringing/notificationEvents';
import { startIncomingOrderRing } from '../../ringing/rings';
import { haptics } from '../../platform/haptics';
import { mapOrderRow, type Order } from '../../foundation/records/orderRecords';

/** Used if the shop has no orders yet, so that the ring can be tested all the same. */
const demoOrder = (): Order => ({
  ...mapOrderRow({
    id: 101,
    order_no: 'ORD-101',
    source: 'website',
    total_amount: 1450,
    payment_mode: 'upi',
    payment_status: 'paid',
    delivery_address: 'Main Market, Kalvora Sweets, Shop #12 (Near Bus Stand)',
    customer_id: 1,
    customer_name: 'Ramesh Kumar',
    customer_mobile: '9876543210',
    items: [
      { id: 1, product_name: 'Premium California Almonds', weight_label: '500g', quantity: 2, subtotal: 900 },
      { id: 2, product_name: 'Kaju W240 King Size', weight_label: '500g', quantity: 1, subtotal: 550 },
    ],
  }),
  isTrial: true,
});

/** Rings as for a new order, so that staff can check that they will hear one. */
export function startTestRing(order: Order = demoOrder()): void {
  haptics.success();
  onIncomingOrder.emit(order);
  startIncomingOrderRing(order);
}
