import { getCached } from '../foundation/offline/cache';
import { outbox } from '../foundation/offline/outbox';
import { queuedProductEdit } from './productEdit';
import { fetchProductsList } from './productsClient';
import { reloadCachedProduct, reloadCounterCatalogue } from './productWrites';
import { PRODUCT_LIST_KEY, waitingProductChanges } from './waitingChanges';

/**
 * Reloads products after a queued change was sent or refused. Until then the cache shows the change as it was
 * requested, without the ids that the back office has assigned.
 */
outbox.subscribe(async (event) => {
  if (event.type === 'change' || event.job.page !== 'products') return;
  const id = queuedProductEdit(event.job)?.form.id;
  if (id) void reloadCachedProduct(id);
  if ((await waitingProductChanges()).length) return;
  reloadCounterCatalogue();
  if (await getCached(PRODUCT_LIST_KEY)) fetchProductsList().catch(() => {});
});
