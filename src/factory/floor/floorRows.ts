import { dayInIndia, dayOfServerTime, readServerTime } from '../../foundation/texts/time';
import {
  isBatchCooking,
  isBatchMade,
  isBatchOpen,
  isBatchWaiting,
} from '../../foundation/records/batchStatus';
import { getBatchElapsed, getQueuedWaitingMins } from '../batch/batchTimes';
import { dueDayLabel, whenLabel } from '../batch/dueLabels';
import type { FactoryBatch } from '../../foundation/records/factoryBatch';

/** A batch with the texts and figures that depend on the current time. */
export type BatchRow = {
  kind: 'batch';
  key: string;
  batch: FactoryBatch;
  /** When the batch has to be ready, and how late it is. Empty if it is completed or has no due time. */
  due: string;
  /** Minutes since cooking started. */
  cookedMins: number;
};

export type FloorRow =
  | BatchRow
  | { kind: 'section' | 'day' | 'nothing'; key: string; text: string }
  | { kind: 'accept all'; key: string; waiting: number };

const dueAt = ({ ready_by }: FactoryBatch): number => readServerTime(ready_by)?.getTime() ?? Infinity;

/** Sorts late batches first, and then by due time. */
const byUrgency = (one: FactoryBatch, other: FactoryBatch): number =>
  Number(other.is_late) - Number(one.is_late) ||
  (dueAt(one) < dueAt(other) ? -1 : Number(dueAt(one) > dueAt(other)));

function dueText({ status, ready_by, is_late }: FactoryBatch, now: number): string {
  const when = whenLabel(ready_by, dayInIndia(now));
  if (!when || !isBatchOpen(status)) return '';
  const late = getQueuedWaitingMins(ready_by, now);
  const since = late >= 60 ? `${Math.floor(late / 60)} ghante` : `${late} min`;
  return `${is_late ? `Late · ${since} — ` : ''}${when} tak chahiye`;
}

const makeBatchRow =
  (now: number) =>
  (batch: FactoryBatch): BatchRow => ({
    kind: 'batch',
    key: `batch ${batch.id}`,
    batch,
    due: dueText(batch, now),
    cookedMins: isBatchCooking(batch.status) ? getBatchElapsed(batch, now).elapsedMins : 0,
  });

const section = (text: string, count: number, more = ''): FloorRow => ({
  kind: 'section',
  key: text,
  text: count ? `${text} · ${count}${more}` : text,
});

/** The rows of the factory's worklist: batches to make now, batches for later days, and those completed today. */
export function floorRows(batches: readonly FactoryBatch[], moment: number): FloorRow[] {
  const rowOf = makeBatchRow(moment);
  const today = dayInIndia(moment);
  const open = batches.filter(({ status }) => isBatchOpen(status)).sort(byUrgency);
  const isForLater = ({ status, ready_by }: FactoryBatch): boolean =>
    !isBatchCooking(status) && dayOfServerTime(ready_by) > today;
  const now = open.filter((batch) => !isForLater(batch));
  const later = open.filter(isForLater);
  const made = batches.filter(
    ({ status, completed_at }) => isBatchMade(status) && dayOfServerTime(completed_at) === today,
  );
  const late = now.filter(({ is_late }) => is_late).length;
  const waiting = now.filter(({ status }) => isBatchWaiting(status)).length;

  const rows = [section('Banana hai', now.length, late ? ` (${late} late)` : '')];
  if (waiting > 1) rows.push({ kind: 'accept all', key: 'accept all', waiting });
  if (!now.length) rows.push({ kind: 'nothing', key: 'nothing', text: 'Abhi kuch banana baaki nahi. 👍' });
  rows.push(...now.map(rowOf));
  if (later.length) rows.push(section('Aage ke batch', later.length));
  let day = '';
  for (const batch of later) {
    const text = dueDayLabel(batch.ready_by, today);
    if (text !== day) rows.push({ kind: 'day', key: `day ${text}`, text });
    day = text;
    rows.push(rowOf(batch));
  }
  if (made.length) rows.push(section('Aaj bane', made.length), ...made.map(rowOf));
  return rows;
}
