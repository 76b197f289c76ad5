import { salesPost } from '../foundation/requests/transport';

/** Has the back office print an order's delivery bill, or its kitchen ticket, on the shop's printer. */
export async function printOrderThermal(orderId: number, kind: 'bill' | 'kot' = 'bill'): Promise<void> {
  const fields = { order_id: orderId, id: orderId, print_type: kind === 'kot' ? 'kot' : 'delivery_bill' };
  try {
    await salesPost('kq_trigger_order_print', fields);
  } catch (error) {
    console.warn('[printOrderThermal] Retrying with trigger_print alias:', error);
    await salesPost('trigger_print', fields);
  }
}
