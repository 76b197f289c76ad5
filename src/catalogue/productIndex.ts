import type { CatalogProduct } from '../foundation/records/catalogRecords';
import type { Id } from '../foundation/records/ids';
import { memoizePerCatalogue } from './memoizePerCatalogue';

const byId = memoizePerCatalogue(
  (products) => new Map(products.map((product) => [String(product.id), product])),
);

/** Finds a product of the catalogue by its id. Uses an index, because there are thousands of products. */
export const productById = (products: CatalogProduct[], id: Id): CatalogProduct | undefined =>
  byId(products).get(String(id));
