import { customerByMobile, lastTenDigits, unpaidBills, withBalance } from '../accounts.ts';
import type { CustomerRow } from '../customers.ts';
import type { Actions } from '../server.ts';
import type { Shop } from '../shop.ts';
import { serverTime } from '../time.ts';
import { CITY } from '../town.ts';

/**
 * Adds a buyer with a new mobile number as a customer. If the counter chose a known customer, the bill gets
 * that customer's current number. The GST number on a GST bill is saved to its customer.
 */
export function rememberCustomer(shop: Shop, fields: Record<string, string>): void {
  const chosen = shop.customers.find(({ id }) => id === Number(fields.customer_id));
  if (chosen) fields.cust_mobile = chosen.mobile;
  const { cust_mobile: typed = '' } = fields;
  const mobile = /^\+(?!91)/.test(typed) ? typed : lastTenDigits(typed);
  if (!chosen && mobile.length < 10) return;
  const known = chosen ?? shop.customers.find((one) => one.mobile === mobile);
  if (known) {
    // Other bills only repeat the GST number from the customer's record.
    if (fields.doc_type === 'gst') known.gstin = fields.cust_gstin || known.gstin;
    return;
  }
  shop.customers.push({
    id: 501 + shop.customers.length,
    name: fields.cust_name || 'Guest',
    mobile,
    credit_balance: 0,
    segment: 'Regular',
    address: fields.delivery_address ?? '',
    pincode: fields.shipping_pincode ?? '',
    lat: Number(fields.lat) || 0,
    lng: Number(fields.lng) || 0,
    gstin: fields.cust_gstin ?? '',
  });
}

/** A customer in the form that the counter and parcel labels need. */
function customerRow(shop: Shop, customer: CustomerRow) {
  const { more, ...row } = withBalance(shop, customer);
  return { ...row, city: more?.city ?? CITY, state: more?.state ?? 'Maharashtra' };
}

export const customers: Actions = {
  kq_search_customers: ({ shop, fields }) => {
    const query = (fields.q ?? '').toLowerCase();
    const digits = query.replace(/\D/g, '');
    return shop.customers
      .filter(
        ({ name, mobile, address, gstin }) =>
          [name, address, gstin].some((text) => text.toLowerCase().includes(query)) ||
          (digits.length >= 3 && mobile.includes(digits)),
      )
      .slice(0, 25)
      .map((customer) => customerRow(shop, customer));
  },
  kq_check_customer: ({ shop, fields }) => {
    const found = customerByMobile(shop, fields.mobile);
    return { customer: found ? withBalance(shop, found) : null };
  },
  kq_get_all_customers: ({ shop }) => shop.customers.map((customer) => customerRow(shop, customer)),
  kq_get_customer_dues: ({ shop, fields }) => {
    const found =
      shop.customers.find(({ id }) => id === Number(fields.customer_id)) ??
      customerByMobile(shop, fields.mobile);
    if (!found) return { customer_id: 0, total_due: 0, bills: [] };
    return {
      customer_id: found.id,
      total_due: Math.max(0, withBalance(shop, found).credit_balance),
      bills: [...unpaidBills(shop, found)].toReversed().map(([{ id, no, at, fields }, balance]) => ({
        id,
        bill_no: no,
        total_amount: Number(fields.total_amount),
        balance,
        created_at: serverTime(at),
      })),
    };
  },
};
