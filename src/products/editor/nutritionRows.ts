import { NUTRITION_KEYS, type NutritionKey } from '../productInfo';

const LABELS: Record<NutritionKey, string> = {
  energy_kcal: 'Energy',
  protein_g: 'Protein',
  carbs_g: 'Carbohydrates',
  fibre_g: 'Dietary Fibre',
  sugars_g: 'Total Sugars',
  added_sugar_g: 'Added Sugars',
  total_fat_g: 'Total Fat',
  sat_fat_g: 'Saturated Fat',
  trans_fat_g: 'Trans Fat',
  mufa_g: 'MUFA',
  pufa_g: 'PUFA',
  cholesterol_mg: 'Cholesterol',
  sodium_mg: 'Sodium',
};

/** The rows of the nutrition table. A key ends with its unit. */
export const NUTRITION_ROWS = NUTRITION_KEYS.map((key) => ({
  key,
  label: LABELS[key],
  unit: key.slice(key.lastIndexOf('_') + 1),
}));
