import { fetchPosCatalog } from '../../catalogue/catalogue';
import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import type { ProductRecord } from '../productRecords';
import { isStockedByWeight } from '../packPriceEstimate';

const toCatalogProduct = (product: ProductRecord): CatalogProduct => ({
  id: product.id,
  name: product.name,
  category_id: String(product.category_id || 'all'),
  category_ids: [],
  unit: product.unit,
  is_weight: isStockedByWeight(product.unit),
  barcode: product.barcode ?? '',
  image_url: product.image,
  qualities: product.qualities.map(({ id, quality_name, price_per_kg, stock_kg }, nth) => ({
    id,
    quality_name,
    price_per_kg,
    stock: stock_kg,
    is_default: !nth,
  })),
  packs: [],
  variation_prices: [],
});

/**
 * The products that the tally's scanner recognises: the counter's catalogue or, if it cannot be loaded, the
 * product list.
 */
export async function fetchScannableProducts(products: readonly ProductRecord[]): Promise<CatalogProduct[]> {
  const catalogue = await fetchPosCatalog().catch(() => null);
  return catalogue?.products.length ? catalogue.products : products.map(toCatalogProduct);
}
