import type { CatalogProduct, Id } from '../foundation/saleRecords';

/** One index for each catalogue, made when it is first asked for and gone with it. */
const indexes = new WeakMap<CatalogProduct[], Map<string, CatalogProduct>>();

/** A product of the catalogue, without a walk through thousands. The list must not be changed in place. */
export function productById(products: CatalogProduct[], id: Id): CatalogProduct | undefined {
  let index = indexes.get(products);
  if (!index) {
    index = new Map(products.map((product) => [String(product.id), product]));
    indexes.set(products, index);
  }
  return index.get(String(id));
}
