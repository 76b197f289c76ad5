import { listenerSet } from '../../foundation/turns/listenerSet';
import { oneAtATime, useOneAtATime } from '../../foundation/turns/useOneAtATime';
import type { IncomingBatch } from '../../ringing/notificationEvents';

type Known = Pick<IncomingBatch, 'id' | 'batch_no'>;

/** What any work on a batch is called while it runs. */
export const BATCH_WORK = 'batch ';
const nameOf = ({ id, batch_no }: Known): string => BATCH_WORK + (id || batch_no);

/** Changes of one batch run one at a time, from whichever card or sheet they were started. */
export const useBatchWork = (batch: Known) => useOneAtATime(nameOf(batch));

export const workOnBatches = (batches: Known | Known[], work: () => Promise<void>): Promise<void> =>
  oneAtATime([batches].flat().map(nameOf), work);

/** A batch was accepted on the ringing card, which lies over the page that lists it. */
export const onTakenElsewhere = listenerSet();
