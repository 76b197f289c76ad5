import { mapCustomer } from '../../customers/customers';
import { lastTenDigits } from '../../foundation/texts/mobile';
import { num } from '../../foundation/texts/numbers';
import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import type { Customer } from '../../foundation/records/customerRecords';
import type { OrderDraft } from '../../foundation/records/saleRecords';
import { textOf } from '../../foundation/texts/text';
import { dayInIndia } from '../../foundation/texts/time';
import type { ScannedSlip } from './scanOrderSlip';
import { posActions } from '../cart/cartStore';
import { addRecognisedGoods } from './addRecognisedGoods';
import { slipDate } from './slipDate';

type SlipLine = NonNullable<ScannedSlip['items']>[number];

/** The customer of a slip, when the back office knows them. */
const knownCustomer = ({ customer }: ScannedSlip): Customer | null =>
  customer?.found && num(customer.id) > 0 ? mapCustomer(customer) : null;

/** Returns false if the catalogue lacks the goods or their price, or if the slip names no weight. */
function addLine(line: SlipLine, products: CatalogProduct[]): boolean {
  const grams = Math.round(num(line.grams));
  return (
    grams > 0 &&
    addRecognisedGoods(products, {
      productId: num(line.product_id),
      gradeId: num(line.quality_id),
      grams,
      qty: Math.max(1, Math.round(num(line.quantity))),
    })
  );
}

const draftOf = (slip: ScannedSlip, isKnown: boolean, unmatched: string[]): OrderDraft => ({
  mobile: textOf(slip.customer?.mobile),
  name: textOf(slip.customer?.name),
  orderType: slip.order_type === 'pickup' ? 'pickup' : 'delivery',
  // A known customer's address comes from their record, so that it changes if the salesman corrects the
  // customer.
  address: isKnown ? '' : textOf(slip.customer?.address),
  date: slipDate(textOf(slip.scheduled_date_raw), dayInIndia()),
  dateWords: textOf(slip.scheduled_date_raw),
  time: textOf(slip.ready_time),
  reminderDays: slip.reminder_days == null ? undefined : num(slip.reminder_days),
  advance: num(slip.advance_amount),
  advanceMode: slip.advance_mode === 'UPI' ? 'UPI' : 'Cash',
  notes: textOf(slip.notes),
  slipPhotoUrl: textOf(slip.slip_photo_url),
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
  const [chosen, written] = [lastTenDigits(customer.mobile), lastTenDigits(slip.customer?.mobile)];
  if (cart.length || (chosen && written && chosen !== written)) posActions.switchToEmptyBill();
  const known = knownCustomer(slip);
  if (known) posActions.setCustomer(known);

  const lines = slip.items ?? [];
  const unmatched = lines.filter((line) => !addLine(line, products));
  const names = unmatched.map(({ raw_line, product_name }) => textOf(raw_line) || textOf(product_name, '?'));
  posActions.setOrderDraft(draftOf(slip, known !== null, names));
  return { added: lines.length - unmatched.length, unmatched: names };
}
