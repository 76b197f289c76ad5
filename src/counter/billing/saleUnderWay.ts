import { tellDone } from '../../foundation/alerts/alertStore';
import { offlineBillingStorage } from '../../foundation/offline/billingStorage';
import type { BillSaveInput, CartLine } from '../../foundation/records/saleRecords';
import { changeEverybodys, everybodys, keepNow, keepUnfinished } from '../../foundation/storage/unfinished';
import { rupees } from '../../foundation/texts/amounts';
import { OPEN_BILLS, type OpenBills, withoutSold } from '../cart/draftBills';
import { triggerBillPrint } from './billing';
import { type OrderSaveInput, queueOrder } from './saveOrder';

const KEY = 'sale under way';

/** A sale from the press on Save to the answer, as a bill with its reference or as an order. */
type SaleUnderWay = { print: boolean } & ({ bill: BillSaveInput } | { order: OrderSaveInput });

export function keepSale(sale: SaleUnderWay): Promise<void> {
  keepUnfinished(KEY, sale, { lasts: true });
  return keepNow();
}

const cartOf = (sale: SaleUnderWay): CartLine[] => ('order' in sale ? sale.order : sale.bill).cart;

/**
 * The sale of these goods has ended. In one go with the open bills, of which a sold one is none any more: whoever has
 * made it may be away by now, and would find it open when they come back.
 */
export function forgetSale(cart: CartLine[], isSold: boolean): Promise<void> {
  if (isSold) changeEverybodys<OpenBills>(OPEN_BILLS, (open) => withoutSold(cart, open));
  changeEverybodys<SaleUnderWay>(KEY, (one) => (cartOf(one) === cart ? undefined : one));
  return keepNow();
}

async function queue(sale: SaleUnderWay): Promise<void> {
  if ('order' in sale) return void (await queueOrder(sale.order, sale.print));
  const { bill_id: id } = await offlineBillingStorage.enqueueOfflineBill(sale.bill);
  // Not waited for: a printer that does not answer must not keep the open bills away.
  if (sale.print) void triggerBillPrint(id, sale.bill.docType);
}

/**
 * Ends the sales whose answer a killed app did not live to hear, whoever has made them. They wait like those sold
 * without a connection: were such a bill still open, a changed one would be booked beside it.
 */
export async function finishSales(): Promise<void> {
  for (const sale of everybodys<SaleUnderWay>(KEY)) {
    try {
      const [kind, { totalAmount }] = 'order' in sale ? ['Order', sale.order] : ['Bill', sale.bill];
      await queue(sale);
      await forgetSale(cartOf(sale), true);
      tellDone(
        `${kind} saved`,
        `App band hua tab ${rupees(totalAmount)} ka ${kind.toLowerCase()} save ho raha tha. Phone pe save hai, sync ho jaayega — dobara mat banaiye.`,
      );
    } catch (error) {
      console.warn('[sales] The sale under way could not be finished:', error);
    }
  }
}
