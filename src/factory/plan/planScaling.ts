import { itemLabel } from '../../catalogue/itemLabel';
import { num, roundTo } from '../../foundation/texts/numbers';
import type { MakeItem, MakeLine, MakeRecipe, StockByGrade } from '../recipeBook/makeCatalog';
import type { Lane, PlanBatch } from './plans';

/**
 * An ingredient of a planned batch. Rework is old stock that is mixed in. `base_qty` is the quantity for one run, also
 * after a change by hand.
 */
export type PlanLine = MakeLine & { qty: number; kind: 'ingredient' | 'rework' };

/** One recipe of a plan. It is immutable: every change returns a new entry. */
export type PlanEntry = {
  recipe: MakeRecipe;
  /** Exact number of runs of the recipe. Can be a fraction. */
  runs: number;
  /** The same, rounded. */
  scale: number;
  /** Output in the recipe's unit, including the rework. */
  output: number;
  lines: PlanLine[];
  rework: PlanLine[];
  /** Whether a line was changed, added or removed by hand. */
  is_custom: boolean;
};

/** How much of one item the whole plan needs, compared with the stock. */
export type TrayNeed = {
  quality_id: number;
  label: string;
  unit: string;
  is_weight: boolean;
  need: number;
  have: number;
  short: number;
};

const toOutput = (value: number): number => roundTo(value, 3);
const toScale = (value: number): number => roundTo(value, 4);
const toQty = (value: number): number => roundTo(value, 6);

export const reworkSum = (rework: readonly { qty: unknown }[]): number =>
  toOutput(rework.reduce((sum, { qty }) => sum + num(qty), 0));

export function newEntry(recipe: MakeRecipe, runs = 1): PlanEntry {
  const scale = toScale(runs);
  return {
    recipe,
    runs,
    scale,
    output: toOutput(recipe.yield_qty * scale),
    lines: recipe.lines.map((line) => ({ ...line, qty: toQty(line.base_qty * runs), kind: 'ingredient' })),
    rework: [],
    is_custom: false,
  };
}

/** Starts again from the recipe's own quantities, because a quantity of 0 cannot be scaled up. The rework is kept. */
const fromBase = ({ recipe, rework }: PlanEntry, runs: number): PlanEntry =>
  setRework(newEntry(recipe, runs), rework);

/**
 * Scales the whole entry to a number of runs, including lines that were changed by hand. It starts from the quantities
 * for one run, because the rounding errors of the current ones would add up.
 */
export function scaleByRuns(entry: PlanEntry, runs: number): PlanEntry {
  if (!Number.isFinite(runs) || runs <= 0) return entry;
  if (!entry.runs) return fromBase(entry, runs);
  const scale = toScale(runs);
  return {
    ...entry,
    runs,
    scale,
    output: toOutput(entry.recipe.yield_qty * scale + reworkSum(entry.rework)),
    lines: entry.lines.map((line) => ({ ...line, qty: toQty(line.base_qty * runs) })),
  };
}

/** Scales the entry so that one ingredient has the given quantity, for example to use up 7 kg of besan. */
export function scaleByLine(entry: PlanEntry, qualityId: number, qty: number): PlanEntry {
  const isMeant = ({ quality_id }: MakeLine): boolean => quality_id === qualityId;
  const line = entry.lines.find(isMeant);
  if (!line || !(qty > 0)) return entry;
  if (line.qty > 0) return scaleByRuns(entry, qty / line.base_qty);
  const { base_qty = 0 } = entry.recipe.lines.find(isMeant) ?? {};
  return base_qty > 0 ? fromBase(entry, qty / base_qty) : entry;
}

/** Scales the entry to an output. If the rework alone is enough for it, the ingredients stay as they are. */
export function scaleByOutput(entry: PlanEntry, target: number): PlanEntry {
  const fresh = target - reworkSum(entry.rework);
  return fresh > 0
    ? scaleByRuns(entry, fresh / entry.recipe.yield_qty)
    : { ...entry, output: toOutput(target) };
}

/** Changes a single ingredient by hand, without scaling the others. */
export const setLineQty = (entry: PlanEntry, qualityId: number, qty: number): PlanEntry => ({
  ...entry,
  lines: entry.lines.map((line) =>
    line.quality_id === qualityId ? { ...line, qty: toQty(qty), base_qty: qty / entry.runs } : line,
  ),
  is_custom: true,
});

export const planLineOf = (item: MakeItem, kind: PlanLine['kind'], qty = 0): PlanLine => ({
  ...item,
  quality_id: item.id,
  base_qty: 0,
  qty,
  kind,
});

export const addLine = (entry: PlanEntry, item: MakeItem): PlanEntry =>
  entry.lines.some(({ quality_id }) => quality_id === item.id)
    ? entry
    : { ...entry, lines: [...entry.lines, planLineOf(item, 'ingredient')], is_custom: true };

export const removeLine = (entry: PlanEntry, qualityId: number): PlanEntry => ({
  ...entry,
  lines: entry.lines.filter(({ quality_id }) => quality_id !== qualityId),
  is_custom: true,
});

/** Replaces the rework, and changes the output by the difference. */
export const setRework = (entry: PlanEntry, rework: PlanLine[]): PlanEntry => ({
  ...entry,
  rework,
  output: toOutput(Math.max(0, entry.output + reworkSum(rework) - reworkSum(entry.rework))),
});

const usedLines = ({ lines, rework }: PlanEntry): PlanLine[] =>
  [...lines, ...rework].filter(({ qty }) => qty > 0);

/** The total weight of the ingredients, and how much of it is lost in cooking. */
export function summary(entry: PlanEntry): { inputKg: number; lossKg: number; lossPct: number } {
  const weighed = usedLines(entry).filter(({ is_weight }) => is_weight);
  const inputKg = toOutput(weighed.reduce((sum, { qty }) => sum + qty, 0));
  const lossKg = toOutput(Math.max(0, inputKg - entry.output));
  return { inputKg, lossKg, lossPct: inputKg ? Math.round((lossKg / inputKg) * 1000) / 10 : 0 };
}

export function laneStock(lane: Lane, stock: StockByGrade, qualityId: number): number {
  const { kitchen = 0, godown = 0, shop = 0 } = stock[qualityId] ?? {};
  return lane === 'shop' ? shop : kitchen + godown;
}

/** How much of each item a plan needs, with the largest shortage first. */
export function trayNeeds(entries: readonly PlanEntry[], stock: StockByGrade, lane: Lane): TrayNeed[] {
  const needs = new Map<number, TrayNeed>();
  for (const line of entries.flatMap(usedLines)) {
    const { quality_id, unit, is_weight, qty } = line;
    const have = laneStock(lane, stock, quality_id);
    const need = toQty((needs.get(quality_id)?.need ?? 0) + qty);
    const first = needs.get(quality_id) ?? { quality_id, label: itemLabel(line), unit, is_weight };
    needs.set(quality_id, { ...first, need, have, short: toQty(Math.max(0, need - have)) });
  }
  return [...needs.values()].sort((one, other) => other.short - one.short);
}

export const toPlanBatches = (entries: readonly PlanEntry[]): PlanBatch[] =>
  entries.map((entry) => ({
    recipe_id: entry.recipe.id,
    output: { amount: entry.output, unit: entry.recipe.unit },
    is_custom: entry.is_custom,
    items: usedLines(entry).map(({ quality_id, qty, unit, kind }) => ({
      quality_id,
      qty: { amount: qty, unit },
      kind,
    })),
  }));
