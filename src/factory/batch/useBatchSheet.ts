import { showSuccessAlert } from '../../foundation/alerts/alertStore';
import { confirmUnusualAmounts, type TypedAmount } from '../../foundation/forms/confirmUnusualAmounts';
import { useLatestOnlyGuard } from '../../foundation/data/latestOnlyGuard';
import type { Outcome } from '../../foundation/requests/outcome';
import { tellOutcome } from '../tellOutcome';
import { useBatchLock } from './batchLock';
import type { FactoryBatch } from '../../foundation/records/factoryBatch';

export type BatchSheetProps = {
  batch: FactoryBatch;
  /** The batch stays locked until this promise resolves. */
  onSaved: () => Promise<void>;
  onClose: () => void;
};

/**
 * Saves changes from a sheet about a batch. The sheet stays open after a failure, and an answer that comes late does
 * not close a sheet opened since.
 */
export function useBatchSheet({ batch, onSaved, onClose }: BatchSheetProps) {
  const { running, start } = useBatchLock(batch);
  const openings = useLatestOnlyGuard();
  return {
    running,
    /** Asks for a confirmation first if amounts are far from what was planned. */
    save: (
      write: () => Promise<Outcome>,
      failureTitle: string,
      { done, amounts = [] }: { done?: [string, string]; amounts?: TypedAmount[] } = {},
    ): void =>
      void start(async () => {
        const isStillOpen = openings.startRequest();
        if (!(await confirmUnusualAmounts(amounts, 'Planned'))) return;
        const outcome = await write();
        tellOutcome(outcome, failureTitle);
        if (!outcome.success) return;
        if (isStillOpen()) onClose();
        if (done) showSuccessAlert(...done);
        await onSaved();
      }),
  };
}
