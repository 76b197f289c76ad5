import { NUTRITION_KEYS, type NutritionKey } from '../productInfo';
import type { ProductCopy } from '../productWrites';
import type { InfoEntries, ProductForm } from './productForm';

export const NUTRIENT_TAGS = [
  'Omega-3',
  'Protein',
  'Fibre',
  'Vitamin E',
  'Iron',
  'Calcium',
  'Antioxidants',
  'Immunity',
  'Energy',
  'Heart health',
  'Weight management',
  'Skin & hair',
];

/** Keeps only the facts of the back label, because others cannot be saved. */
function labelFactsIn(facts: Record<string, string> = {}): Partial<Record<NutritionKey, string>> {
  return Object.fromEntries(NUTRITION_KEYS.filter((key) => key in facts).map((key) => [key, facts[key]]));
}

/** Fills the form with generated texts. Ingredients, origin and storage stay as typed if they were filled in. */
export function withGeneratedCopy(form: ProductForm, copy: ProductCopy): ProductForm {
  const { info } = form;
  const unlessTyped = (name: 'origin' | 'ingredients' | 'storage'): string =>
    info[name].trim() ? info[name] : (copy[name] ?? info[name]);
  const filled: InfoEntries = {
    ...info,
    long_description: copy.long_description || info.long_description,
    meta_title: copy.meta_title || info.meta_title,
    meta_description: copy.meta_description || info.meta_description,
    allergens: copy.allergens ?? info.allergens,
    origin: unlessTyped('origin'),
    ingredients: unlessTyped('ingredients'),
    storage: unlessTyped('storage'),
    benefits: copy.benefits.length ? copy.benefits : info.benefits,
    keywords: copy.keywords.length ? copy.keywords.join(', ') : info.keywords,
    nutrient_tags: [
      ...new Set([
        ...info.nutrient_tags,
        ...copy.suggested_tags.filter((tag) => NUTRIENT_TAGS.includes(tag)),
      ]),
    ],
    is_veg: copy.is_veg ?? info.is_veg,
    shelf_life_days: copy.shelf_life_days ? String(copy.shelf_life_days) : info.shelf_life_days,
    serving_size_g: copy.serving_size_g ? String(copy.serving_size_g) : info.serving_size_g,
    nutrition: { ...info.nutrition, ...labelFactsIn(copy.nutrition) },
  };
  return { ...form, info: filled };
}
