import { listIn, type Row } from '../foundation/records/rows';
import { listenerSet } from '../foundation/turns/listenerSet';
import { newestWins } from '../foundation/data/newestWins';
import { cachedFetch, cacheFirst, freshFetch, getCached } from '../foundation/offline/cache';
import { UnreadableError } from '../foundation/requests/failures';
import { jsonRequest } from '../foundation/requests/transport';
import {
  detailOf,
  listOf,
  type MasterUnit,
  masterUnitsOf,
  type ProductDetail,
  type ProductList,
} from './productRecords';
import { DETAIL, inDetail, inList, LIST, withWaiting } from './waitingChanges';

const read = async <T = Row>(route: string): Promise<T | undefined> => (await jsonRequest<T>(route)).data;

type Wanted = { search?: string; categoryId?: number };

/** How many products are asked for: the whole book, as soon as the back office has said how many that are. */
let most = 500;

async function readList({ search = '', categoryId = 0 }: Wanted = {}): Promise<ProductList> {
  const ask = async (limit: number): Promise<ProductList> => {
    const query = new URLSearchParams({
      limit: String(limit),
      ...(search && { q: search }),
      ...(categoryId > 0 && { cat_id: String(categoryId) }),
    });
    return listOf(await read(`/products?${query}`));
  };
  // Another load may raise the number meanwhile.
  const limit = most;
  const list = await ask(limit);
  if (list.products.length < limit || list.total <= limit) return list;
  most = Math.max(most, list.total);
  return ask(most);
}

/** Hears of each fresh book. */
const updates = listenerSet<[ProductList]>();
export const onBookUpdate = updates.add;
const readings = newestWins();

async function readBook(): Promise<ProductList> {
  const isNewest = readings.ask();
  const book = await withWaiting(() => readList(), inList);
  if (isNewest()) updates.tell(book);
  return book;
}

/**
 * The product book with its categories. The phone's copy of the whole book answers at once, and what the
 * back office says follows through `onBookUpdate`; a part of it is only ever the back office's own.
 */
export async function fetchProductsList({ search = '', categoryId = 0 }: Wanted = {}): Promise<ProductList> {
  if (search.trim() || categoryId > 0) return readList({ search: search.trim(), categoryId });
  return (await cacheFirst(LIST, readBook)).data;
}

/** What the phone has of the whole book. */
export const storedProductsList = async (): Promise<ProductList | undefined> =>
  (await getCached<ProductList>(LIST))?.data;

/** The product book for whoever has changed something or asks for news: only without a connection the copy answers. */
export const refreshProductsList = async (): Promise<ProductList> => (await cachedFetch(LIST, readBook)).data;

/** The categories as the back office has them now: no copy will do for whoever is about to change one. */
export const readCategories = async (): Promise<ProductList['categories']> =>
  (await freshFetch(LIST, readBook)).categories;

/** One product as the back office has it now, without what waits on the phone. */
export async function readProduct(productId: number): Promise<ProductDetail> {
  const reply = await read(`/products/${productId}`);
  const product = reply?.product as Row | undefined;
  // A form filled from nothing would save nothing over the product.
  if (!product?.name) throw new UnreadableError('no product');
  return detailOf({ ...reply, product: { ...product, id: productId } });
}

/** The same with what waits: no copy will do for whoever is about to change it. */
export const readProductNow = (productId: number): Promise<ProductDetail> =>
  freshFetch(DETAIL(productId), () => withWaiting(() => readProduct(productId), inDetail));

/** All that is known of one product; without a connection as far as the phone has seen it before. */
export const fetchProductDetails = async (productId: number): Promise<ProductDetail> =>
  (await cachedFetch(DETAIL(productId), () => withWaiting(() => readProduct(productId), inDetail))).data;

export const fetchUnits = async (): Promise<MasterUnit[]> =>
  (await cachedFetch('products/units', async () => masterUnitsOf(listIn(await read('/products/units')))))
    .data;
