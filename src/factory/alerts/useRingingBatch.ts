import { useEffect, useEffectEvent, useState } from 'react';
import { showInAppToast } from '../../foundation/alerts/alertStore';
import { useNewestWins } from '../../foundation/data/newestWins';
import { usePolling } from '../../foundation/data/usePolling';
import type { IncomingBatch } from '../../ringing/notificationEvents';
import { stopUnlessOrders } from '../../ringing/rings';
import { haptics } from '../../platform/haptics';
import { acceptFactoryBatch, loadFactoryBatches } from '../batch/batches';
import { isBatchWaiting, isMade } from '../../foundation/records/batchStatus';
import { onTakenElsewhere, useBatchWork } from '../batch/batchWork';

/** Nothing tells a phone that another one has accepted the batch, so it looks. */
const LOOK_MS = 5000;
/** As long as it takes to read that somebody was faster. */
const READING_MS = 2500;

/** Why nobody needs to accept the batch any more; empty while it waits. */
function whyGone({ status, staff_name: cook }: IncomingBatch): string {
  if (isBatchWaiting(status)) return '';
  if (status === 'cancelled' || status === 'reversed') return 'Ye batch cancel ho gaya hai';
  if (isMade(status)) return 'Ye batch ban chuka hai';
  return `${cook || 'Kisi aur'} ne ye batch le liya`;
}

/** One batch on the ringing card. `onDone` closes it, with whether the person goes on to the factory page. */
export function useRingingBatch(batch: IncomingBatch, onDone: (opensFactory: boolean) => void) {
  const [shown, setShown] = useState(batch);
  const [refusal, setRefusal] = useState('');
  const { running: accepting, start } = useBatchWork(batch);
  const reading = useNewestWins();
  const gone = whyGone(shown);

  async function look(): Promise<void> {
    if (accepting || refusal || gone) return;
    const isNewest = reading.ask();
    const batches = await loadFactoryBatches().catch(() => []);
    const found = batches.find(
      ({ id, batch_no }) =>
        (batch.id > 0 && id === batch.id) || (!!batch.batch_no && batch_no === batch.batch_no),
    );
    if (found && isNewest()) setShown(found);
  }
  usePolling(look, LOOK_MS);

  const close = useEffectEvent(() => onDone(false));
  useEffect(() => {
    if (!gone) return undefined;
    stopUnlessOrders();
    const timer = setTimeout(() => close(), READING_MS);
    return () => clearTimeout(timer);
  }, [gone]);

  const accept = (): void =>
    void start(async () => {
      const isOnCard = reading.ask();
      stopUnlessOrders();
      haptics.success();
      // A push may bring a batch without its id: the factory page has it.
      if (shown.id > 0) {
        const accepted = await acceptFactoryBatch(shown.id);
        if (!accepted.success) {
          haptics.error();
          if (isOnCard()) setRefusal(accepted.error);
          else showInAppToast('error', `${shown.batch_no}: ${accepted.error}`);
          return;
        }
      }
      onDone(true);
      onTakenElsewhere.tell();
    });

  return { shown, accepting, accept, notice: refusal || gone };
}
