import { roundTo, typedQuantity } from '../../foundation/texts/numbers';
import type { BatchEdit } from './batchChanges';
import { getBatchEstMins, withEstimate, withoutEstimate } from './batchTimes';
import type { FactoryBatch } from '../../foundation/records/factoryBatch';

/** A batch's plan while somebody changes it. */
export type EditEntry = { quantity: string; minutes: number; priority: string; notes: string };

export const openEdit = (batch: FactoryBatch): EditEntry => ({
  quantity: batch.output_qty ? String(batch.output_qty) : '',
  minutes: getBatchEstMins(batch),
  priority: batch.priority,
  notes: withoutEstimate(batch.notes),
});

export const stepQuantity = (quantity: string, step: number): string =>
  String(Math.max(0.1, roundTo(typedQuantity(quantity) + step, 1)));

const MOST_TYPED_MINS = 360;
export const typedMinutes = (text: string): number =>
  Math.min(MOST_TYPED_MINS, Number(text.replace(/\D/g, '')));

export const stepMinutes = (minutes: number, step: number): number =>
  Math.min(300, Math.max(5, minutes + step));

/** What the back office is told; null without a quantity. */
export function editOf({ quantity, minutes, priority, notes }: EditEntry): BatchEdit | null {
  const output_qty = typedQuantity(quantity);
  if (!(output_qty > 0)) return null;
  return { output_qty, notes: withEstimate(notes, minutes), priority, preparation_time_mins: minutes };
}
