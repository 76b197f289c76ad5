import type { CatalogGrade, CatalogProduct } from '../../foundation/records/catalogRecords';
import { type Id, sameId } from '../../foundation/records/ids';
import { isGranted, type PermissionMap } from '../../foundation/session/permissions';
import { readAmount, valueOr } from '../../foundation/texts/typed';
import { fetchPosCatalog, setGradeRate } from '../catalogue';
import { useRepricing } from './repricing';
import { fixedPackPrice, packPriceAtRate } from '../pricing';

/** Rate texts as typed, by grade id. Where nothing was typed there is none, and the box shows today's rate. */
export type TypedRates = Record<string, string>;

type RateEntry = { grade: CatalogGrade; rate: number };

/** What is still typed once fresh rates have come: not what was typed back, nor what has been saved since. */
export function stillTyped(typed: TypedRates, before: CatalogProduct, now: CatalogProduct): TypedRates {
  const grades = [...before.qualities, ...now.qualities];
  const isOwnRate = ([gradeId, text]: [string, string]): boolean =>
    grades.some(
      ({ id, price_per_kg }) => sameId(id, gradeId) && price_per_kg === valueOr(readAmount(text), 0),
    );
  return Object.fromEntries(Object.entries(typed).filter((entry) => !isOwnRate(entry)));
}

/** Only a map that says so forbids it; the role plays no part. */
export const canEditRates = (permissions: PermissionMap | null | undefined): boolean =>
  !permissions || !('edit_inventory' in permissions) || isGranted(permissions, 'edit_inventory');

const typedRate = (typed: TypedRates, id: Id): number => valueOr(readAmount(typed[String(id)] ?? ''), 0);

/** Whether a row shows another rate than the grade has. */
export const isRateChanged = (grade: CatalogGrade, typed: TypedRates): boolean => {
  const rate = typedRate(typed, grade.id);
  return rate > 0 && rate !== grade.price_per_kg;
};

/** What a save would send. A rate cannot be set to 0. */
export const changedRates = (product: CatalogProduct, typed: TypedRates): RateEntry[] =>
  product.qualities
    .map((grade) => ({ grade, rate: typedRate(typed, grade.id) }))
    .filter(({ grade, rate }) => rate > 0 && rate !== grade.price_per_kg);

/** The packs with a price of their own and what the new rate makes of it: "500g ₹600→₹650 · 1kg ₹1150". */
export const packsAfter = (product: CatalogProduct, grade: CatalogGrade, typed: TypedRates): string =>
  product.packs
    .flatMap(({ pack_id, label, weight_grams }) => {
      const fixed = fixedPackPrice(product, grade.id, pack_id);
      if (!fixed) return [];
      const after = packPriceAtRate(product, weight_grams, typedRate(typed, grade.id));
      const arrow = isRateChanged(grade, typed) && after !== fixed ? `→₹${after}` : '';
      return `${label} ₹${fixed}${arrow}`;
    })
    .join(' · ');

/** Loads the business's new rates, which the open bills follow, and answers how many of their lines changed. */
async function loadNewRates(): Promise<number> {
  let repriced = 0;
  const stop = useRepricing.subscribe(({ lines }) => {
    repriced += lines;
  });
  // The rates are set even when the catalogue cannot be read back just now; the next load brings them.
  await fetchPosCatalog(true).catch(() => {});
  stop();
  return repriced;
}

/**
 * Sends one rate after the other and stops at the first failure, which it throws. Whatever was taken
 * until then holds for the whole business, so the bills follow it either way.
 */
export async function saveRates(entries: RateEntry[]): Promise<number> {
  let sent = 0;
  let failure: unknown;
  try {
    for (const { grade, rate } of entries) {
      await setGradeRate(grade.id, rate);
      sent++;
    }
  } catch (error) {
    failure = error;
  }
  const repriced = sent ? await loadNewRates() : 0;
  if (sent < entries.length) throw failure;
  return repriced;
}
