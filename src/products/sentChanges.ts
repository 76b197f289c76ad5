import { getCached } from '../foundation/offline/cache';
import { outbox } from '../foundation/offline/outbox';
import { editIn } from './productEdit';
import { fetchProductsList } from './productsClient';
import { readAgain, reloadCounter } from './productWrites';
import { LIST, waitingChanges } from './waitingChanges';

/**
 * Reloads products after a queued change was sent or refused. Until then the cache shows the change as it was
 * requested, without the ids that the back office has assigned.
 */
outbox.subscribe(async (event) => {
  if (event.type === 'change' || event.job.page !== 'products') return;
  const id = editIn(event.job)?.form.id;
  if (id) void readAgain(id);
  if ((await waitingChanges()).length) return;
  reloadCounter();
  if (await getCached(LIST)) fetchProductsList().catch(() => {});
});
