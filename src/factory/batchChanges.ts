import { salesPost } from '../foundation/requests/transport';

/** Tells the owner that the floor has seen a stopped or changed batch. Nobody waits for it. */
export async function ackBatchAlert(batchId: number): Promise<void> {
  try {
    await salesPost('kq_ack_batch_alert', { batch_id: batchId });
  } catch (error) {
    console.warn('[Manufacturing] ack alert failed:', error);
  }
}
