import type { CatalogProduct } from '../foundation/records/catalogRecords';

/**
 * Works something out once for each catalogue, when it is first asked for; the result goes when the
 * catalogue goes. A product list is never changed in place, so it stands for its contents.
 */
export function perCatalogue<T extends object>(
  workOut: (products: CatalogProduct[]) => T,
): (products: CatalogProduct[]) => T {
  const known = new WeakMap<CatalogProduct[], T>();
  return (products) => {
    const before = known.get(products);
    if (before) return before;
    const result = workOut(products);
    known.set(products, result);
    return result;
  };
}
