import { getCached } from '../foundation/offline/cache';
import { outbox } from '../foundation/offline/outbox';
import { fetchProductsList } from './productsClient';
import { readAgain, reloadCounter } from './productWrites';
import { LIST, SAVE, savedProductId, waitingChanges } from './waitingChanges';

/**
 * What was changed without a connection is booked by now, under ids of the back office's own, or was
 * refused: the phone's copies still say what was asked for.
 */
outbox.subscribe(async (event) => {
  if (event.type === 'change' || event.job.page !== 'products') return;
  const id = savedProductId(event.job);
  if (event.job.route === SAVE && id) void readAgain(id);
  if ((await waitingChanges()).length) return;
  reloadCounter();
  if (await getCached(LIST)) fetchProductsList().catch(() => {});
});
