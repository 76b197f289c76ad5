import type { PurchaseLine } from '../billEditor/purchaseLine';
import type { PurchaseGrade, PurchaseInit, PurchaseProduct } from '../purchaseRecords';
import { matchGrade, rankProducts } from './nameMatcher';

/** A grade to which a line of a bill could be linked. */
export type LinkSuggestion = { product: PurchaseProduct; grade: PurchaseGrade };

/**
 * Suggests grades for a line that is not linked: first the candidates from the scan, then products that
 * sound similar.
 */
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
