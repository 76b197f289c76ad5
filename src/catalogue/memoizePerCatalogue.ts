import type { CatalogProduct } from '../foundation/records/catalogRecords';

/**
 * Memoizes a function of the product list: it runs once per catalogue, at its first use, and the result is
 * garbage-collected together with the list. This is safe because a product list is never mutated.
 */
export function memoizePerCatalogue<T extends object>(
  compute: (products: CatalogProduct[]) => T,
): (products: CatalogProduct[]) => T {
  const results = new WeakMap<CatalogProduct[], T>();
  return (products) => {
    const memoized = results.get(products);
    if (memoized) return memoized;
    const result = compute(products);
    results.set(products, result);
    return result;
  };
}
