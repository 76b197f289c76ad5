import type { SaleResult } from '../../foundation/records/saleRecords';
import { printOrderThermal } from '../../orders/sharing/printOrder';
import { triggerBillPrint } from '../billing/billing';

/** How a print ended: at the printer, waiting on the phone for the connection, or not at all. */
export type PrintOutcome = 'sent' | 'waiting' | 'failed';

/** The running or last print of each sale: the success card shows the one that the checkout started. */
const prints = new WeakMap<SaleResult, Promise<PrintOutcome>>();

async function ask(sale: SaleResult): Promise<PrintOutcome> {
  const id = Number(sale.bill_id) || 0;
  if (id === 0) return 'failed';
  return sale.is_order ? printOrderThermal(id) : triggerBillPrint(id, sale.doc_type || 'cash');
}

export function printSale(sale: SaleResult): Promise<PrintOutcome> {
  const print = ask(sale).catch((error: unknown): PrintOutcome => {
    console.warn('[checkout] print failed:', error);
    return 'failed';
  });
  prints.set(sale, print);
  return print;
}

export const latestPrint = (sale: SaleResult): Promise<PrintOutcome> | undefined => prints.get(sale);
