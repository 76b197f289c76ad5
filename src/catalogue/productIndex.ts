import type { CatalogProduct } from '../foundation/records/catalogRecords';
import type { Id } from '../foundation/records/ids';
import { memoizePerCatalogue } from './memoizePerCatalogue';

const byId = memoizePerCatalogue(
  (products) => new Map(products.map((product) => [String(product.id), product])),
);

/** Looks a product up in an index, without going through thousands of products. */
export const productById = (products: CatalogProduct[], id: Id): CatalogProduct | undefined =>
  byId(products).get(String(id));
