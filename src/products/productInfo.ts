import { num, leadingNumber } from '../foundation/texts/numbers';
import { parsed, type Row } from '../foundation/records/rows';
import { writtenOf } from '../foundation/texts/text';

/** The facts of a back label for 100 g, in the order in which people read them; each name ends in its unit. */
export const NUTRITION_KEYS = [
  'energy_kcal',
  'protein_g',
  'carbs_g',
  'fibre_g',
  'sugars_g',
  'added_sugar_g',
  'total_fat_g',
  'sat_fat_g',
  'trans_fat_g',
  'mufa_g',
  'pufa_g',
  'cholesterol_mg',
  'sodium_mg',
] as const;

export type NutritionKey = (typeof NUTRITION_KEYS)[number];

/** "12,5" and "180 days" are numbers too; what holds none is empty, since 0 would be a fact. */
function numberText(value: unknown): string {
  const read = leadingNumber(writtenOf(value), NaN);
  return Number.isNaN(read) ? '' : String(read);
}

/** The numbers of a back label, however they were typed. */
export const factsOf = (
  { shelf_life_days, serving_size_g }: { shelf_life_days?: unknown; serving_size_g?: unknown },
  nutrition: Row,
) => ({
  shelf_life_days: numberText(shelf_life_days),
  serving_size_g: numberText(serving_size_g),
  nutrition: Object.fromEntries(NUTRITION_KEYS.map((key) => [key, numberText(nutrition[key])])) as Record<
    NutritionKey,
    string
  >,
});

/** A list of texts, which the back office may also keep as JSON. */
function texts(value: unknown): string[] {
  const list = parsed(value);
  return Array.isArray(list) ? list.map(writtenOf) : [];
}

/** What the web store and the back label say of a product, as a form holds it: numbers are texts, empty for none. */
export type ProductInfo = ReturnType<typeof normalizeProductInfo>;

/** Reads a product's stored details; some of them stand with the product itself. */
export function normalizeProductInfo(details: Row | null | undefined, product: Row = {}) {
  const row = details ?? {};
  return {
    long_description: writtenOf(row.long_description) || writtenOf(product.description),
    ingredients: writtenOf(row.ingredients),
    origin: writtenOf(row.origin),
    sold_by: writtenOf(row.sold_by),
    storage: writtenOf(row.storage),
    allergens: writtenOf(row.allergens),
    benefits: texts(row.benefits),
    nutrient_tags: texts(row.nutrient_tags),
    keywords: texts(row.keywords),
    meta_title: writtenOf(product.meta_title),
    meta_description: writtenOf(product.meta_description),
    is_veg: num(row.is_veg ?? 1) === 1 || row.is_veg === true,
    ...factsOf(row, row),
  };
}

export const NO_INFO = normalizeProductInfo({});
