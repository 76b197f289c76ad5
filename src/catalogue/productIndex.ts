import type { CatalogProduct } from '../foundation/records/catalogRecords';
import type { Id } from '../foundation/records/ids';
import { perCatalogue } from './perCatalogue';

const byId = perCatalogue((products) => new Map(products.map((product) => [String(product.id), product])));

/** A product of the catalogue without a walk through thousands. */
export const productById = (products: CatalogProduct[], id: Id): CatalogProduct | undefined =>
  byId(products).get(String(id));
