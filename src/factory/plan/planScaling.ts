import { itemLabel } from '../../catalogue/itemLabel';
import { num, roundTo } from '../../foundation/texts/numbers';
import type { MakeItem, MakeLine, MakeRecipe, StockByGrade } from '../recipeBook/makeCatalog';
import type { Lane, PlanBatch } from './plans';

/** Something that goes into a plan's batch; rework is old stock that is mixed in. */
export type PlanLine = MakeLine & { qty: number; kind: 'ingredient' | 'rework' };

/** One recipe of a plan. Whatever changes it gives a new one. */
export type PlanEntry = {
  recipe: MakeRecipe;
  /** Runs of the recipe. */
  scale: number;
  /** In the recipe's unit, the rework included. */
  output: number;
  lines: PlanLine[];
  rework: PlanLine[];
  /** A line was set, added or taken out by hand. */
  is_custom: boolean;
};

/** What all of a plan takes of one item, against the stock it is taken from. */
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
    scale,
    output: toOutput(recipe.yield_qty * scale),
    lines: recipe.lines.map((line) => ({ ...line, qty: toQty(line.base_qty * scale), kind: 'ingredient' })),
    rework: [],
    is_custom: false,
  };
}

/** Starts from the recipe again, where nothing is left to scale; the old stock mixed in stays. */
const fromBase = ({ recipe, rework }: PlanEntry, runs: number): PlanEntry =>
  setRework(newEntry(recipe, runs), rework);

/** Lines that were set by hand scale with the rest. */
export function rescale(entry: PlanEntry, factor: number): PlanEntry {
  if (!Number.isFinite(factor) || factor <= 0) return entry;
  const scale = toScale(entry.scale * factor);
  return {
    ...entry,
    scale,
    output: toOutput(entry.recipe.yield_qty * scale + reworkSum(entry.rework)),
    lines: entry.lines.map((line) => ({ ...line, qty: toQty(line.qty * factor) })),
  };
}

/** Scales everything so that one line takes a quantity: "there are 7 kg of besan, use them up". */
export function scaleByLine(entry: PlanEntry, qualityId: number, qty: number): PlanEntry {
  const line = entry.lines.find(({ quality_id }) => quality_id === qualityId);
  if (!line || !(qty > 0)) return entry;
  if (line.qty > 0) return rescale(entry, qty / line.qty);
  return line.base_qty > 0 ? fromBase(entry, qty / line.base_qty) : entry;
}

/** Scales to an output. One that the rework alone covers leaves the ingredients as they are. */
export function scaleByOutput(entry: PlanEntry, target: number): PlanEntry {
  const { recipe, scale, rework } = entry;
  const fresh = target - reworkSum(rework);
  if (fresh <= 0) return { ...entry, output: toOutput(target) };
  const current = recipe.yield_qty * scale;
  return current > 0 ? rescale(entry, fresh / current) : fromBase(entry, fresh / recipe.yield_qty);
}

export const scaleByRuns = (entry: PlanEntry, runs: number): PlanEntry =>
  entry.scale > 0 ? rescale(entry, runs / entry.scale) : fromBase(entry, runs);

/** Sets one line by hand; nothing else follows it. */
export const setLineQty = (entry: PlanEntry, qualityId: number, qty: number): PlanEntry => ({
  ...entry,
  lines: entry.lines.map((line) => (line.quality_id === qualityId ? { ...line, qty: toQty(qty) } : line)),
  is_custom: true,
});

/** An item as a line of a plan. */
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

/** Mixes other old stock in; the output moves by as much. */
export const setRework = (entry: PlanEntry, rework: PlanLine[]): PlanEntry => ({
  ...entry,
  rework,
  output: toOutput(Math.max(0, entry.output + reworkSum(rework) - reworkSum(entry.rework))),
});

const used = ({ lines, rework }: PlanEntry): PlanLine[] => [...lines, ...rework].filter(({ qty }) => qty > 0);

/** What is weighed in, and what of it is lost on the fire. */
export function summary(entry: PlanEntry): { inputKg: number; lossKg: number; lossPct: number } {
  const weighed = used(entry).filter(({ is_weight }) => is_weight);
  const inputKg = toOutput(weighed.reduce((sum, { qty }) => sum + qty, 0));
  const lossKg = toOutput(Math.max(0, inputKg - entry.output));
  return { inputKg, lossKg, lossPct: inputKg ? Math.round((lossKg / inputKg) * 1000) / 10 : 0 };
}

export function laneStock(lane: Lane, stock: StockByGrade, qualityId: number): number {
  const { kitchen = 0, godown = 0, shop = 0 } = stock[qualityId] ?? {};
  return lane === 'shop' ? shop : kitchen + godown;
}

/** What a plan takes of each item, the largest shortage first. */
export function trayNeeds(entries: readonly PlanEntry[], stock: StockByGrade, lane: Lane): TrayNeed[] {
  const needs = new Map<number, TrayNeed>();
  for (const line of entries.flatMap(used)) {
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
    items: used(entry).map(({ quality_id, qty, unit, kind }) => ({
      quality_id,
      qty: { amount: qty, unit },
      kind,
    })),
  }));
