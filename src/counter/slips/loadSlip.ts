import { lastTenDigits } from '../../foundation/texts/mobile';
import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import type { OrderDraft } from '../../foundation/records/saleRecords';
import { dayInIndia } from '../../foundation/texts/time';
import type { ScannedSlip } from './scanOrderSlip';
import { posActions } from '../cart/cartStore';
import { addRecognisedGoods } from './addRecognisedGoods';
import { slipDate } from './slipDate';

type SlipLine = ScannedSlip['lines'][number];

/** Returns false if the catalogue lacks the goods or their price, or if the slip names no weight. */
function addLine(line: SlipLine, products: CatalogProduct[]): boolean {
  const grams = Math.round(line.grams);
  return (
    grams > 0 &&
    addRecognisedGoods(products, {
      productId: line.product_id,
      gradeId: line.quality_id,
      grams,
      qty: Math.max(1, Math.round(line.quantity)),
    })
  );
}

const draftOf = (slip: ScannedSlip, unmatched: string[]): OrderDraft => ({
  mobile: slip.customer.mobile,
  name: slip.customer.name,
  orderType: slip.order_type === 'pickup' ? 'pickup' : 'delivery',
  // A known customer's address comes from their record, so that it changes if the salesman corrects the
  // customer.
  address: slip.known ? '' : slip.customer.address,
  date: slipDate(slip.scheduled_date_raw, dayInIndia()),
  dateWords: slip.scheduled_date_raw,
  time: slip.ready_time,
  reminderDays: slip.reminder_days,
  advance: slip.advance_amount,
  advanceMode: slip.advance_mode === 'UPI' ? 'UPI' : 'Cash',
  notes: slip.notes,
  slipPhotoUrl: slip.slip_photo_url,
  unmatched,
  duplicateOrderId: slip.is_potential_duplicate ? slip.duplicate_order_id : undefined,
});

/**
 * Adds the goods of a paper slip to the active bill. If the active bill has goods or another customer, an empty
 * bill is used instead. Everything else is stored as the bill's draft, from which the checkout is filled.
 */
export function loadSlipIntoBill(
  slip: ScannedSlip,
  products: CatalogProduct[],
): { added: number; unmatched: string[] } {
  const { cart, customer } = posActions.getActiveBill();
  const [chosen, written] = [lastTenDigits(customer.mobile), lastTenDigits(slip.customer.mobile)];
  if (cart.length || (chosen && written && chosen !== written)) posActions.switchToEmptyBill();
  if (slip.known) posActions.setCustomer(slip.known);

  const { lines } = slip;
  const unmatched = lines.filter((line) => !addLine(line, products));
  const names = unmatched.map(({ raw_line, product_name }) => raw_line || product_name || '?');
  posActions.setOrderDraft(draftOf(slip, names));
  return { added: lines.length - unmatched.length, unmatched: names };
}
