import type { MakeItem, MakeLine, MakeRecipe } from '../src/factory/recipeBook/makeCatalog';

/** An ingredient that is measured by weight. */
export const item = (id: number, product_name: string): MakeItem => ({
  id,
  product_name,
  quality_name: '',
  unit: 'Kg',
  is_weight: true,
  image: null,
});

/** The quantity of an ingredient that one batch needs. */
export const line = (quality_id: number, base_qty: number): MakeLine => {
  const { id: _, ...rest } = item(quality_id, `Item ${quality_id}`);
  return { ...rest, quality_id, base_qty };
};

/** A recipe with the yield and the ingredients of one batch. */
export const recipeOf = (yield_qty: number, ...lines: MakeLine[]): MakeRecipe => ({
  ...item(301, 'Kaju Katli'),
  name: 'Kaju Katli',
  quality_id: 1001,
  notes: '',
  history_loss_pct: null,
  yield_qty,
  lines,
});
