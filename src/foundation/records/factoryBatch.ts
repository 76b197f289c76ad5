import { num } from '../texts/numbers';
import { isTruthyFlag, numOr, numOrNull, parseJsonField, recordsOrEmpty, type Row } from './rows';
import { textOf } from '../texts/text';
import { readServerTime } from '../texts/time';

export type BatchIngredient = ReturnType<typeof parseIngredient>;

/**
 * One production batch. Quantities are in the unit of its recipe. Times are texts of the back office, to be
 * parsed with `readServerTime`.
 */
export type FactoryBatch = ReturnType<typeof parseFactoryBatch>;

const parseIngredient = (row: Row) => ({
  quality_id: num(row.quality_id),
  ingredient_name: textOf(row.ingredient_name || row.item_name || row.product_name, 'Ingredient'),
  quality_name: textOf(row.quality_name),
  /** In `unit`, despite its name. */
  qty_kg: num(row.qty_kg),
  unit: textOf(row.unit, 'kg'),
  image: textOf(row.image),
  sku: textOf(row.sku),
  source_location_id: num(row.source_location_id) || null,
  source_name: textOf(row.source_name),
  /** Rework is old stock that is mixed in. */
  kind: row.kind === 'rework' ? 'rework' : 'ingredient',
});

const parseOutput = (row: Row) => ({
  quality_id: num(row.quality_id),
  label: textOf(row.label, 'Output'),
  /** Percent of the input. */
  yield_pct: num(row.yield_pct),
  is_byproduct: isTruthyFlag(row.is_byproduct),
  /** The weighed output. Null before it has been weighed, and if the back office does not send it. */
  actual_qty: numOrNull(row.actual_qty),
});

/** Staff ids, sent as a list or as JSON text. */
function parseStaffIds(sent: unknown): number[] {
  const list = parseJsonField(sent);
  return Array.isArray(list) ? list.map((id) => num(id)).filter((id) => id > 0) : [];
}

/** Databases may write "0000-00-00 00:00:00" for a time that has not come yet. */
const timeOrNull = (value: unknown): string | null => (readServerTime(value) ? textOf(value) : null);

export const parseBatchStatus = (row: Row): string => textOf(row.status, 'queued').toLowerCase();

export function parseFactoryBatch(row: Row) {
  const scaleFactor = numOr(row.scale_factor, 1);
  return {
    id: num(row.id),
    batch_no: textOf(row.batch_no, `#${num(row.id)}`),
    recipe_id: num(row.recipe_id),
    recipe_name: textOf(row.recipe_name),
    recipe_yield_qty: num(row.recipe_yield_qty) || undefined,
    product_id: num(row.product_id) || undefined,
    product_name: textOf(row.product_name, 'Production Item'),
    product_image: textOf(row.product_image),
    quality_id: num(row.quality_id) || undefined,
    quality_name: textOf(row.quality_name),
    output_qty: num(row.output_qty) || scaleFactor * num(row.recipe_yield_qty),
    unit: textOf(row.unit, 'kg'),
    actual_output_qty: numOrNull(row.actual_output_qty),
    waste_qty: numOrNull(row.waste_qty),
    preparation_time_mins: numOrNull(row.preparation_time_mins),
    /** How many times the recipe is made. */
    scale_factor: scaleFactor,
    /** See batchStatus.ts. */
    status: parseBatchStatus(row),
    /** "normal", "high" or "urgent". */
    priority: textOf(row.priority, 'normal').toLowerCase(),
    notes: textOf(row.notes),
    recipe_instructions: textOf(row.recipe_instructions),
    staff_name: textOf(row.staff_name),
    created_at: textOf(row.created_at),
    accepted_at: timeOrNull(row.accepted_at),
    preparing_at: timeOrNull(row.preparing_at),
    completed_at: timeOrNull(row.completed_at),
    reversed_at: timeOrNull(row.reversed_at),
    /** Where it is made: "factory" or "shop". */
    lane: textOf(row.lane) || null,
    plan_no: textOf(row.plan_no) || null,
    is_custom: isTruthyFlag(row.is_custom),
    alert_pending: isTruthyFlag(row.alert_pending),
    alert_msg: textOf(row.alert_msg),
    cancelled_at: timeOrNull(row.cancelled_at),
    ready_by: timeOrNull(row.ready_by),
    cook_mins: num(row.cook_mins) || null,
    is_late: isTruthyFlag(row.is_late),
    assigned_names: Array.isArray(row.assigned_names) ? row.assigned_names.map(String) : [],
    /** Empty if anybody may make the batch. */
    assigned_staff_ids: parseStaffIds(row.assigned_staff_ids),
    ingredients: recordsOrEmpty(row.ingredients).map(parseIngredient),
    outputs: recordsOrEmpty(row.outputs).map(parseOutput),
  };
}
