import { buyerOf, type SaleReturn, sumOf, unpaidOnBill } from '../accounts.ts';
import { parseCart } from '../parseCart.ts';
import { findSoldGrade, type SoldLine, soldQuantity } from '../catalogue.ts';
import { exact } from '../exact.ts';
import { addStock } from '../factoryStock.ts';
import { Refusal } from '../refusal.ts';
import type { Call, Paths } from '../server.ts';
import type { Bill, Shop } from '../shop.ts';
import { queueReturn } from '../slips.ts';
import { requireBill } from './bills.ts';

type Line = SoldLine & { product: string; quality_name: string };

const cartOf = ({ fields }: Bill): Line[] => parseCart<Line>(fields);
function requireReturnRight({ staff }: Call): void {
  if (staff.role !== 'owner' && !staff.permissions.page_sale_return)
    throw new Refusal('Your login may not take goods back.', 403);
}

/** Rounds only the total, so that goods returned one by one are worth as much as together. */
const totalValue = <Line extends { rate: number }>(lines: Line[], qtyOf: (line: Line) => number): number =>
  Math.round(sumOf(lines, (line) => qtyOf(line) * line.rate));

function returnable(shop: Shop, bill: Bill) {
  const earlier = shop.returns.filter(({ billId }) => billId === bill.id);
  const total = Number(bill.fields.total_amount);
  const buyer = buyerOf(shop, bill);
  const cart = cartOf(bill);
  // A discount on the whole bill lowers the value of each line.
  const charged = 1 - Number(bill.fields.bill_discount ?? 0) / sumOf(cart, ({ amount }) => amount);
  const lines = cart.map((line, nth) => {
    const found = findSoldGrade(shop.products, line);
    const unit = found?.product.unit ?? 'Kg';
    const sold = found ? soldQuantity(found, line) : line.grams / 1000;
    const back = sumOf(earlier, ({ lines }) => lines.find((one) => one.bill_item_id === nth + 1)?.qty ?? 0);
    return {
      bill_item_id: nth + 1,
      name: line.product,
      quality_name: line.quality_name,
      unit,
      is_weight: unit === 'Kg',
      sold_qty: sold,
      returned_qty: exact(back),
      qty_left: exact(sold - back),
      rate: (charged * line.amount) / sold,
    };
  });
  return {
    bill: {
      id: bill.id,
      bill_no: bill.no,
      customer_name: buyer?.name ?? '',
      customer_id: buyer?.id ?? 0,
      total_amount: total,
    },
    lines,
    returns: earlier.map(({ id, mode, total }) => ({
      id,
      doc_no: `SR-${id}`,
      refund_mode: mode,
      total_amount: total,
    })),
    returnable_amount: totalValue(lines, ({ sold_qty }) => sold_qty) - sumOf(earlier, (one) => one.total),
    cash_refundable: Math.max(0, total - unpaidOnBill(shop, bill) - sumOf(earlier, (one) => one.total)),
    can_credit: !!buyer,
  };
}

export const returnPaths: Paths = {
  'GET /sale-return/bill/:id': (call) => {
    requireReturnRight(call);
    return returnable(call.shop, requireBill(call.shop, call.fields.id));
  },
  'POST /sale-return/from-bill': (call) => {
    requireReturnRight(call);
    const { shop } = call;
    const body = call.body as {
      bill_id: number;
      refund_mode: SaleReturn['mode'];
      lines: SaleReturn['lines'];
      print: number;
    };
    const bill = requireBill(shop, String(body.bill_id));
    const now = returnable(shop, bill);
    const back = body.lines.map(({ bill_item_id, qty }) => {
      const line = now.lines.find((one) => one.bill_item_id === bill_item_id);
      if (!line || !(qty > 0)) throw new Refusal('This line is not on the bill.');
      if (qty > line.qty_left + 0.0005)
        throw new Refusal(`Only ${line.qty_left} ${line.unit} of ${line.name} can still come back.`);
      return { ...line, qty };
    });
    const qtyOf = (id: number): number => back.find(({ bill_item_id }) => bill_item_id === id)?.qty ?? 0;
    const total =
      totalValue(now.lines, ({ bill_item_id: id, returned_qty }) => returned_qty + qtyOf(id)) -
      sumOf(now.returns, ({ total_amount }) => total_amount);
    if (!total) throw new Refusal('Nothing comes back.');
    if (body.refund_mode === 'Cash' && total > now.cash_refundable)
      throw new Refusal(`Only ₹${now.cash_refundable} of this bill was paid.`);
    if (body.refund_mode === 'Credit' && !now.can_credit) throw new Refusal('This customer has no account.');

    const id = 701 + shop.returns.length;
    shop.returns.push({
      id,
      at: Date.now(),
      billId: bill.id,
      customerId: now.bill.customer_id,
      mode: body.refund_mode,
      total,
      unpaid: body.refund_mode === 'Credit' ? Math.min(total, unpaidOnBill(shop, bill)) : 0,
      lines: body.lines,
    });
    for (const { bill_item_id, qty } of body.lines) {
      const found = findSoldGrade(shop.products, cartOf(bill)[bill_item_id - 1]!);
      if (found) addStock(shop, 'shop', [{ quality_id: found.grade.id, qty }]);
    }
    if (body.print) queueReturn(shop, `SR-${id}`, now.bill.customer_name, body.refund_mode, total, back);
    return { doc_no: `SR-${id}`, refund_mode: body.refund_mode, total_amount: total, printed: !!body.print };
  },
};
