import { useEffect, useEffectEvent, useState } from 'react';
import { showInAppToast } from '../../foundation/alerts/alertStore';
import { useLatestOnlyGuard } from '../../foundation/data/latestOnlyGuard';
import { usePolling } from '../../foundation/data/usePolling';
import type { IncomingBatch } from '../../ringing/notificationEvents';
import { stopRingUnlessForOrders } from '../../ringing/rings';
import { haptics } from '../../platform/haptics';
import { acceptFactoryBatch, loadFactoryBatches } from '../batch/batches';
import { isBatchMade, isBatchWaiting } from '../../foundation/records/batchStatus';
import { onRingingBatchAccepted, useBatchLock } from '../batch/batchLock';

/** How often to check whether another phone has accepted the batch, because there is no push for that. */
const CHECK_MS = 5000;
/** How long the card stays open to show why the batch no longer needs to be accepted. */
const READING_MS = 2500;

/** Why the batch no longer needs to be accepted. Empty if it still has to be accepted. */
function reasonGone({ status, staff_name: cook }: IncomingBatch): string {
  if (isBatchWaiting(status)) return '';
  if (status === 'cancelled' || status === 'reversed') return 'Ye batch cancel ho gaya hai';
  if (isBatchMade(status)) return 'Ye batch ban chuka hai';
  return `${cook || 'Kisi aur'} ne ye batch le liya`;
}

/**
 * State of the ringing card for a batch. `onDone` closes the card, and its argument says whether to open the factory
 * page.
 */
export function useRingingBatch(batch: IncomingBatch, onDone: (opensFactory: boolean) => void) {
  const [shown, setShown] = useState(batch);
  const [refusal, setRefusal] = useState('');
  const { running: accepting, start } = useBatchLock(batch);
  const checks = useLatestOnlyGuard();
  const goneText = reasonGone(shown);

  async function checkBatch(): Promise<void> {
    if (accepting || refusal || goneText) return;
    const isNewest = checks.startRequest();
    const batches = await loadFactoryBatches().catch(() => []);
    const found = batches.find(
      ({ id, batch_no }) =>
        (batch.id > 0 && id === batch.id) || (!!batch.batch_no && batch_no === batch.batch_no),
    );
    if (found && isNewest()) setShown(found);
  }
  usePolling(checkBatch, CHECK_MS);

  const close = useEffectEvent(() => onDone(false));
  useEffect(() => {
    if (!goneText) return undefined;
    stopRingUnlessForOrders();
    const timer = setTimeout(() => close(), READING_MS);
    return () => clearTimeout(timer);
  }, [goneText]);

  const accept = (): void =>
    void start(async () => {
      const isStillShown = checks.startRequest();
      stopRingUnlessForOrders();
      haptics.success();
      // A batch from a push may lack its id. Then it has to be accepted on the factory page.
      if (shown.id > 0) {
        const accepted = await acceptFactoryBatch(shown.id);
        if (!accepted.success) {
          haptics.error();
          if (isStillShown()) setRefusal(accepted.error);
          else showInAppToast('error', `${shown.batch_no}: ${accepted.error}`);
          return;
        }
      }
      onDone(true);
      onRingingBatchAccepted.emit();
    });

  return { shown, accepting, accept, notice: refusal || goneText };
}
