import type { CatalogProduct } from '../foundation/records/catalogRecords';
import { onCatalogUpdate } from './catalogue';
import { perCatalogue } from './perCatalogue';

const BEST_SELLERS = 12;
/** Everything but Latin letters, digits and Hindi. */
const SEPARATORS = /[^\u0900-\u097Fa-z0-9]+/g;

/**
 * All that a product can be found by, written as one word: a typed word is then found within a word
 * and across two of them ("kajukatli").
 */
const searchTexts = perCatalogue((products) =>
  products.map(({ name, hindi_name, barcode, qualities }) =>
    [name, hindi_name, barcode, ...qualities.map(({ quality_name }) => quality_name)]
      .join(' ')
      .toLowerCase()
      .replace(SEPARATORS, ''),
  ),
);

// Thousands of names take a moment: it must not be the first keystroke's.
onCatalogUpdate(({ products }) => void setTimeout(() => searchTexts(products)));

const bestSellers = perCatalogue((products) =>
  [...products]
    .sort((one, other) => (other.sales_count ?? 0) - (one.sales_count ?? 0))
    .slice(0, BEST_SELLERS),
);

const inCategory = (products: CatalogProduct[], categoryId: string): CatalogProduct[] => {
  if (categoryId === 'all') return products;
  if (categoryId === 'most_sold') return bestSellers(products);
  return products.filter(({ category_id }) => category_id === categoryId);
};

/** What the counter's grid shows: a category, or whatever holds every typed word. */
export function filterProducts(
  products: CatalogProduct[],
  categoryId: string,
  query: string,
): CatalogProduct[] {
  if (!query.trim()) return inCategory(products, categoryId);
  const words = query.toLowerCase().replace(SEPARATORS, ' ').split(' ').filter(Boolean);
  const texts = searchTexts(products);
  return products.filter((_, index) => words.every((word) => texts[index]?.includes(word)));
}
