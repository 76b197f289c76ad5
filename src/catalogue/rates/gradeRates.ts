import type { CatalogGrade, CatalogProduct } from '../../foundation/records/catalogRecords';
import { type Id, sameId } from '../../foundation/records/ids';
import { isGranted, type PermissionMap } from '../../foundation/session/permissions';
import { readAmount, valueOr } from '../../foundation/texts/typedInput';
import { invalidatePosCatalog, setGradeRate } from '../catalogue';
import { useRepricedLines } from './useRepricedLines';
import { fixedPackPrice, packPriceAtRate } from '../pricing';

/** What was typed for each rate, by grade id. A grade without an entry shows its current rate. */
export type TypedRates = Record<string, string>;

type RateEntry = { grade: CatalogGrade; rate: number };

/**
 * After a reload of the catalogue, keeps the typed rates that are still unsaved: those that equal neither the
 * old nor the new rate of their grade.
 */
export function keepUnsavedRates(typed: TypedRates, before: CatalogProduct, now: CatalogProduct): TypedRates {
  const grades = [...before.qualities, ...now.qualities];
  const isSaved = ([gradeId, text]: [string, string]): boolean =>
    grades.some(
      ({ id, price_per_kg }) => sameId(id, gradeId) && price_per_kg === valueOr(readAmount(text), 0),
    );
  return Object.fromEntries(Object.entries(typed).filter((entry) => !isSaved(entry)));
}

/** Users may edit rates unless `edit_inventory` is explicitly off. Their role does not matter. */
export const canEditRates = (permissions: PermissionMap | null | undefined): boolean =>
  !permissions || !('edit_inventory' in permissions) || isGranted(permissions, 'edit_inventory');

const typedRate = (typed: TypedRates, id: Id): number => valueOr(readAmount(typed[String(id)] ?? ''), 0);

/** Whether the typed rate is above 0 and differs from the grade's current rate. */
export const isRateChanged = (grade: CatalogGrade, typed: TypedRates): boolean => {
  const rate = typedRate(typed, grade.id);
  return rate > 0 && rate !== grade.price_per_kg;
};

/** The rates that have to be saved. A rate cannot be set to 0. */
export const changedRates = (product: CatalogProduct, typed: TypedRates): RateEntry[] =>
  product.qualities
    .map((grade) => ({ grade, rate: typedRate(typed, grade.id) }))
    .filter(({ grade, rate }) => rate > 0 && rate !== grade.price_per_kg);

/**
 * Lists the packs that have a fixed price, with the new price if the typed rate changes it, for example "500g
 * ₹600→₹650 · 1kg ₹1150".
 */
export const packPricesPreview = (product: CatalogProduct, grade: CatalogGrade, typed: TypedRates): string =>
  product.packs
    .flatMap(({ pack_id, label, weight_grams }) => {
      const fixedPrice = fixedPackPrice(product, grade.id, pack_id);
      if (!fixedPrice) return [];
      const newPrice = packPriceAtRate(product, weight_grams, typedRate(typed, grade.id));
      const arrow = isRateChanged(grade, typed) && newPrice !== fixedPrice ? `→₹${newPrice}` : '';
      return `${label} ₹${fixedPrice}${arrow}`;
    })
    .join(' · ');

/** Reloads the catalogue, which reprices the open bills. Returns how many of their lines have changed. */
async function reloadAndCountRepriced(): Promise<number> {
  let repriced = 0;
  const stop = useRepricedLines.subscribe(({ lines }) => {
    repriced += lines;
  });
  // The rates are already saved. If this reload fails, the next reload brings them.
  await invalidatePosCatalog().catch(() => {});
  stop();
  return repriced;
}

/**
 * Saves one rate after the other and throws at the first failure. The open bills are repriced in either case,
 * because the rates saved until then are valid for the whole business. Returns how many lines were repriced.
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
  const repriced = sent ? await reloadAndCountRepriced() : 0;
  if (sent < entries.length) throw failure;
  return repriced;
}
