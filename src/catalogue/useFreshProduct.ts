import { useEffect, useState } from 'react';
import type { CatalogProduct } from '../foundation/records/catalogRecords';
import { onCatalogUpdate } from './catalogue';
import { productById } from './productIndex';

/**
 * Replaces a product with its newest version from the catalogue, so that an open sheet never shows an
 * outdated rate.
 */
export function useFreshProduct(product: CatalogProduct): CatalogProduct {
  const [fresh, setFresh] = useState<{ of: CatalogProduct; now: CatalogProduct } | null>(null);
  useEffect(
    () =>
      onCatalogUpdate(({ products }) => {
        const now = productById(products, product.id);
        if (now) setFresh({ of: product, now });
      }),
    [product],
  );
  return fresh?.of === product ? fresh.now : product;
}
