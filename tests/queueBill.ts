import { billOutboxJobs, loadQueuedBills } from '../src/counter/billing/billing';
import { outbox } from '../src/foundation/offline/outbox';
import type { BillSaveInput, OfflineBill } from '../src/foundation/records/saleRecords';

/** Puts a bill into the phone's outbox, as a sale without a connection does. */
export async function queueBill(bill: BillSaveInput): Promise<OfflineBill> {
  const { later } = billOutboxJobs(bill);
  await outbox.enqueue(later);
  return (await loadQueuedBills()).find(({ clientRef }) => clientRef === later.id)!;
}
