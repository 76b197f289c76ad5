import { createEmitter } from '../../foundation/turns/createEmitter';
import { runUnlessLocked, useNamedLock } from '../../foundation/turns/useNamedLock';
import type { IncomingBatch } from '../../ringing/notificationEvents';

type BatchRef = Pick<IncomingBatch, 'id' | 'batch_no'>;

/** Beginning of the lock names for all changes to batches. */
export const BATCH_LOCK_PREFIX = 'batch ';
const batchLockName = ({ id, batch_no }: BatchRef): string => BATCH_LOCK_PREFIX + (id || batch_no);

/** Lock for changes to a batch. While a change is running, others are ignored, even from another card or sheet. */
export const useBatchLock = (batch: BatchRef) => useNamedLock(batchLockName(batch));

export const runWithBatchLock = (batches: BatchRef | BatchRef[], work: () => Promise<void>): Promise<void> =>
  runUnlessLocked([batches].flat().map(batchLockName), work);

/** Fires when a batch was accepted on the ringing card, so that the page with the list can reload. */
export const onRingingBatchAccepted = createEmitter();
