import { leadingNumber } from '../foundation/texts/numbers';
import { isFlagSet, parseJsonField, type Row } from '../foundation/records/rows';
import { primitiveText } from '../foundation/texts/text';

/** Nutrition facts per 100 g, in the order of the back label. Each key ends with its unit. */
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

/**
 * The number at the start of a value such as "12,5" or "180 days", as text. Empty when there is none, because "0" would
 * state, for example, that the product contains no sugar.
 */
function numberText(value: unknown): string {
  const read = leadingNumber(primitiveText(value), NaN);
  return Number.isNaN(read) ? '' : String(read);
}

/** Shelf life, serving size and nutrition as the text fields of a form. */
export const labelFactTexts = (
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

/** A list of strings, which the back office may also store as JSON. */
function stringList(value: unknown): string[] {
  const list = parseJsonField(value);
  return Array.isArray(list) ? list.map(primitiveText) : [];
}

/**
 * What the web store and the back label say about a product, as form fields: numbers are strings, empty when unknown.
 */
export type ProductInfo = ReturnType<typeof normalizeProductInfo>;

/** Converts a product's stored details to form fields. Some of them are stored in the product record itself. */
export function normalizeProductInfo(details: Row | null | undefined, product: Row = {}) {
  const row = details ?? {};
  return {
    long_description: primitiveText(row.long_description) || primitiveText(product.description),
    ingredients: primitiveText(row.ingredients),
    origin: primitiveText(row.origin),
    sold_by: primitiveText(row.sold_by),
    storage: primitiveText(row.storage),
    allergens: primitiveText(row.allergens),
    benefits: stringList(row.benefits),
    nutrient_tags: stringList(row.nutrient_tags),
    keywords: stringList(row.keywords),
    meta_title: primitiveText(product.meta_title),
    meta_description: primitiveText(product.meta_description),
    is_veg: isFlagSet(row.is_veg ?? 1),
    ...labelFactTexts(row, row),
  };
}

export const EMPTY_PRODUCT_INFO = normalizeProductInfo({});
