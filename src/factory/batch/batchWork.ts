import { listenerSet } from '../../foundation/turns/listenerSet';
import { oneAtATime, useOneAtATime } from '../../foundation/turns/useOneAtATime';
import type { IncomingBatch } from '../../ringing/notificationEvents';

type BatchRef = Pick<IncomingBatch, 'id' | 'batch_no'>;

/** Beginning of the lock names for all changes to batches. */
export const BATCH_WORK = 'batch ';
const batchLockName = ({ id, batch_no }: BatchRef): string => BATCH_WORK + (id || batch_no);

/** Lock for changes to a batch: they run one at a time, no matter which card or sheet has started them. */
export const useBatchWork = (batch: BatchRef) => useOneAtATime(batchLockName(batch));

export const workOnBatches = (batches: BatchRef | BatchRef[], work: () => Promise<void>): Promise<void> =>
  oneAtATime([batches].flat().map(batchLockName), work);

/** Called when a batch was accepted on the ringing card, so that the page with the list can reload. */
export const onTakenElsewhere = listenerSet();
