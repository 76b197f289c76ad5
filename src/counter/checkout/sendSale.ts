import type { SaleResult } from '../../foundation/records/saleRecords';
import { referenceOf, saveBill } from '../billing/billing';
import { keepSale } from '../billing/saleUnderWay';
import { saveOrder } from '../billing/saveOrder';
import { isOrderType } from './documentTypes';
import { billInput, billResult, orderInput, orderResult, type Sale } from './saleSave';

/** Books a sale, or queues it. Until its caller forgets it, a killed app ends it at the next start. */
export async function sendSale(sale: Sale, print: boolean): Promise<SaleResult> {
  if (isOrderType(sale.state.documentType)) {
    const order = orderInput(sale);
    await keepSale({ order, print });
    return orderResult(sale, await saveOrder(order, print), print);
  }
  const input = billInput(sale);
  const bill = { ...input, clientRef: referenceOf(input) };
  await keepSale({ bill, print });
  return billResult(sale, await saveBill(bill), print);
}
