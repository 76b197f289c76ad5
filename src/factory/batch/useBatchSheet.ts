import { tellDone } from '../../foundation/alerts/alertStore';
import { type AmountTyped, areMeant } from '../../foundation/forms/askAmount';
import { useNewestWins } from '../../foundation/data/newestWins';
import type { Outcome } from '../../foundation/requests/outcome';
import { tellOutcome } from '../tellOutcome';
import { useBatchWork } from './batchWork';
import type { FactoryBatch } from '../../foundation/records/factoryBatch';

export type BatchSheetProps = {
  batch: FactoryBatch;
  /** The batch is busy until this is done. */
  onSaved: () => Promise<void>;
  onClose: () => void;
};

/** What a sheet saves of its batch. It stays open for whoever was refused, and a late answer closes no other one. */
export function useBatchSheet({ batch, onSaved, onClose }: BatchSheetProps) {
  const { running, start } = useBatchWork(batch);
  const opening = useNewestWins();
  return {
    running,
    /** Asks first about amounts that are far off the plan. */
    save: (
      write: () => Promise<Outcome>,
      refused: string,
      { done, amounts = [] }: { done?: [string, string]; amounts?: AmountTyped[] } = {},
    ): void =>
      void start(async () => {
        const isOpen = opening.ask();
        if (!(await areMeant(amounts, 'Planned'))) return;
        const outcome = await write();
        tellOutcome(outcome, refused);
        if (!outcome.success) return;
        if (isOpen()) onClose();
        if (done) tellDone(...done);
        await onSaved();
      }),
  };
}
