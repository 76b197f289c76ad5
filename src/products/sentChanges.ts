import { getCached } from '../foundation/offline/cache';
import { outbox } from '../foundation/offline/outbox';
import { editIn } from './productEdit';
import { fetchProductsList } from './productsClient';
import { readAgain, reloadCounter } from './productWrites';
import { LIST, waitingChanges } from './waitingChanges';

/**
 * What was changed without a connection is booked by now, under ids of the back office's own, or was
 * refused: the phone's copies still say what was asked for.
 */
outbox.subscribe(async (event) => {
  if (event.type === 'change' || event.job.page !== 'products') return;
  const id = editIn(event.job)?.form.id;
  if (id) void readAgain(id);
  if ((await waitingChanges()).length) return;
  reloadCounter();
  if (await getCached(LIST)) fetchProductsList().catch(() => {});
});
