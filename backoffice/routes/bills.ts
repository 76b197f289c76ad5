import { Refusal } from '../refusal.ts';
import type { Actions } from '../server.ts';

export const bills: Actions = {
  kq_save_bill: ({ shop, staff, fields }) => {
    const cart = JSON.parse(fields.cart || '[]') as unknown[];
    if (!cart.length) throw new Refusal('The bill has no items.');
    const id = 4100 + shop.bills.length + 1;
    const bill = {
      id,
      no: `KVR-${id}`,
      clientRef: fields.client_ref ?? '',
      staffId: staff.id,
      at: Date.now(),
      fields,
      prints: 0,
    };
    shop.bills.push(bill);
    return { bill_id: bill.id, bill_no: bill.no };
  },
  kq_trigger_bill_print: ({ shop, fields }) => {
    const bill = shop.bills.find(({ id }) => id === Number(fields.bill_id));
    if (!bill) throw new Refusal('Bill not found.');
    bill.prints++;
  },
};
