import { num } from '../../foundation/texts/numbers';
import { isSet, numOrNull, type Row, rowsIn } from '../../foundation/records/rows';
import { textOf } from '../../foundation/texts/text';
import { read } from '../factoryRequests';
import { formatProductImage } from '../parts/formatProductImage';

/** Something that can be cooked with or made: one grade of a product. */
export type MakeItem = {
  id: number;
  product_name: string;
  quality_name: string;
  unit: string;
  is_weight: boolean;
  image: string | null;
};

/** One ingredient of a recipe, with what a single run takes of it. */
export type MakeLine = Omit<MakeItem, 'id'> & { quality_id: number; base_qty: number };

export type MakeRecipe = Omit<MakeItem, 'id'> & {
  id: number;
  name: string;
  /** The grade that it makes. */
  quality_id: number;
  notes: string;
  /** What one run gives, in the recipe's unit; never 0. */
  yield_qty: number;
  /** What earlier batches have lost, in percent. */
  history_loss_pct: number | null;
  lines: MakeLine[];
};

export type StockByGrade = Record<number, { kitchen: number; godown: number; shop: number }>;

/** All that the plan builder and the recipe book need. */
export type MakeCatalog = {
  config: { kitchenName: string; godownName: string | null };
  recipes: MakeRecipe[];
  qualities: MakeItem[];
  stock: StockByGrade;
  staff: { id: number; name: string }[];
};

const itemOf = (row: Row): MakeItem => ({
  ...row,
  id: num(row.id),
  product_name: textOf(row.product_name),
  quality_name: textOf(row.quality_name),
  unit: textOf(row.unit, 'Kg'),
  is_weight: isSet(row.is_weight),
  image: formatProductImage(row.image) || null,
});

const recipeOf = (row: Row): MakeRecipe => ({
  ...itemOf(row),
  name: textOf(row.name || row.product_name),
  quality_id: num(row.quality_id),
  notes: textOf(row.notes),
  yield_qty: num(row.yield_qty) || 1,
  history_loss_pct: numOrNull(row.history_loss_pct),
  lines: rowsIn(row.lines).map((line) => ({
    ...itemOf(line),
    quality_id: num(line.quality_id),
    base_qty: num(line.base_qty),
  })),
});

export async function fetchMakeCatalog(isAskedFor = false): Promise<MakeCatalog> {
  const reply = (await read('/manufacturing/factory/catalog', isAskedFor)) ?? {};
  const config = (reply.config ?? {}) as Row;
  const stock = Object.entries((reply.stock ?? {}) as Record<string, Row>);
  return {
    config: {
      kitchenName: textOf(config.kitchenName, 'Factory Kitchen'),
      godownName: textOf(config.godownName) || null,
    },
    recipes: rowsIn(reply.recipes).map(recipeOf),
    qualities: rowsIn(reply.qualities).map(itemOf),
    stock: Object.fromEntries(
      stock.map(([id, { kitchen, godown, shop }]) => [
        Number(id),
        { kitchen: num(kitchen), godown: num(godown), shop: num(shop) },
      ]),
    ),
    staff: rowsIn(reply.staff).map((cook) => ({ ...cook, id: num(cook.id), name: textOf(cook.name) })),
  };
}
