import type { PurchaseLine } from '../billEditor/purchaseLine';
import type { PurchaseGrade, PurchaseInit, PurchaseProduct } from '../purchaseRecords';
import { matchGrade, rankProducts } from './nameMatcher';

/** A grade that a line may mean. */
export type LinkSuggestion = { product: PurchaseProduct; grade: PurchaseGrade };

/** What a line that is not linked may mean: first what the reader of the bill thought of, then what sounds alike. */
export function suggestionsFor(
  { rawName, name, candidates }: Pick<PurchaseLine, 'rawName' | 'name' | 'candidates'>,
  init: PurchaseInit | null,
  limit = 4,
): LinkSuggestion[] {
  if (!init) return [];
  const text = rawName || name;
  const offered = new Map<PurchaseProduct, LinkSuggestion>();
  const offer = (product: PurchaseProduct | undefined, gradeId = 0): void => {
    if (!product || offered.has(product)) return;
    const grade = product.grades.find(({ id }) => id === gradeId) ?? matchGrade(text, product.grades).grade;
    if (grade) offered.set(product, { product, grade });
  };
  for (const { productId, gradeId } of candidates)
    offer(
      init.products.find(({ id }) => id === productId),
      gradeId,
    );
  if (offered.size < limit)
    for (const { item } of rankProducts(text, init.products, { limit: limit + 2 })) offer(item);
  return [...offered.values()].slice(0, limit);
}
