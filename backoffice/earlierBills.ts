import type { CustomerRow } from './customers.ts';
import type { Bill } from './shop.ts';

type Good = [product: string, quality: string, rate: number, grams: number];

const GOODS: Good[] = [
  ['Kaju Katli', 'Premium', 1120, 500],
  ['Motichoor Ladoo', 'Desi Ghee', 560, 1000],
  ['Badam (Almonds)', 'California', 980, 250],
  ['Soan Papdi', 'Regular', 380, 500],
  ['Anjeer (Figs)', 'Afghan', 1340, 250],
  ['Gulab Jamun', 'Regular', 420, 1000],
  ['Pista Salted', 'Iranian', 1680, 200],
];

const HOUR_MS = 3_600_000;

/** The bills of the days before: what customers owe stands open on theirs, everybody else has paid. */
export function earlierBills(customers: CustomerRow[], now = Date.now()): Bill[] {
  return customers.slice(0, 40).map((customer, index) => {
    const goods = Array.from(
      { length: 1 + (index % 4) },
      (_, nth) => GOODS[(index + nth * 3) % GOODS.length]!,
    );
    const open = Math.max(0, customer.credit_balance);
    const oneEach = goods.reduce((sum, [, , rate, grams]) => sum + (rate * grams) / 1000, 0);
    const times = Math.max(1, Math.ceil(open / oneEach));
    const cart = goods.map(([product, quality_name, rate, grams], nth) => ({
      quality_id: 100 + nth,
      product,
      quality_name,
      grams: grams * times,
      qty: 1,
      pack_id: '',
      amount: Math.round((rate * grams * times) / 1000),
    }));
    const total = cart.reduce((sum, line) => sum + line.amount, 0);
    const id = 4100 - index;
    return {
      id,
      no: `KVR-${id}`,
      clientRef: '',
      staffId: 3,
      at: now - (index + 1) * 5 * HOUR_MS,
      prints: 1,
      fields: {
        cart: JSON.stringify(cart),
        cust_name: customer.name,
        cust_mobile: customer.mobile,
        pay_cash: String(index % 2 ? total - open : 0),
        pay_upi: String(index % 2 ? 0 : total - open),
        pay_credit: String(open),
        subtotal: String(total),
        total_amount: String(total),
        gst_type: customer.gstin ? 'gst' : 'cash',
        doc_type: customer.gstin ? 'gst' : 'cash',
        cust_gstin: customer.gstin,
      },
    };
  });
}
