import { isRecord } from '../../foundation/records/rows';
import type { CartLine } from '../../foundation/records/saleRecords';
import type { OpenBill } from '../checkout/checkoutState';

/** Under which the phone keeps them for their salesman. */
export const OPEN_BILLS = 'open bills';

export type OpenBills = { bills: OpenBill[]; activeBillId: string; nextBillIndex: number };

const isBill = (value: unknown): value is OpenBill =>
  isRecord(value) &&
  typeof value.id === 'string' &&
  Array.isArray(value.cart) &&
  value.cart.every(isRecord) &&
  isRecord(value.customer);

/** The open bills as the app was left, as far as they can be read. */
export function openBillsIn(kept: Partial<OpenBills> | null): OpenBills | undefined {
  const bills = Array.isArray(kept?.bills) ? kept.bills.filter(isBill) : [];
  const [first] = bills;
  if (!first) return undefined;
  const active = bills.find(({ id }) => id === kept?.activeBillId) ?? first;
  const after = bills.length + 1;
  return {
    bills,
    activeBillId: active.id,
    nextBillIndex: Math.max(after, Number(kept?.nextBillIndex) || after),
  };
}

/** Whether losing a bill would lose somebody's work. */
export const holdsWork = ({ cart, customer, order_draft, before }: OpenBill): boolean =>
  cart.length > 0 || customer.id > 0 || customer.mobile !== '' || !!(order_draft ?? before);

/** What there is to keep; nothing of a counter at which nobody has begun anything. */
export const workIn = ({ bills, activeBillId, nextBillIndex }: OpenBills): OpenBills | undefined =>
  bills.length > 1 || bills.some(holdsWork) ? { bills, activeBillId, nextBillIndex } : undefined;

/** The open bills without the one that was sold, known by its lines. */
export function withoutSold(cart: CartLine[], kept: OpenBills): OpenBills | undefined {
  const sold = new Set(cart.map(({ line_id }) => line_id));
  const open = openBillsIn(kept);
  return openBillsIn({
    ...open,
    bills: open?.bills.filter((bill) => !bill.cart.some(({ line_id }) => sold.has(line_id))),
  });
}
