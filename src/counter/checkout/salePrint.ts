import type { SaleResult } from '../../foundation/records/saleRecords';
import { printOrderThermal } from '../../orders/sharing/printOrder';
import { triggerBillPrint } from '../billing/billing';

/** How a print ended: at the printer, waiting on the phone for the connection, or not at all. */
export type PrintOutcome = 'sent' | 'waiting' | 'failed';

/** The latest print of each sale, so that the success card can show the one that the checkout started. */
const latestPrints = new WeakMap<SaleResult, Promise<PrintOutcome>>();

async function requestPrint(sale: SaleResult): Promise<PrintOutcome> {
  const id = Number(sale.bill_id) || 0;
  if (id === 0) return 'failed';
  return sale.is_order ? printOrderThermal(id) : triggerBillPrint(id, sale.doc_type || 'cash');
}

export function printSale(sale: SaleResult): Promise<PrintOutcome> {
  const print = requestPrint(sale).catch((error: unknown): PrintOutcome => {
    console.warn('[checkout] print failed:', error);
    return 'failed';
  });
  latestPrints.set(sale, print);
  return print;
}

export const latestPrint = (sale: SaleResult): Promise<PrintOutcome> | undefined => latestPrints.get(sale);
