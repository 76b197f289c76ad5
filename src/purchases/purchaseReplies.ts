import { UnreadableError } from '../foundation/requests/failures';
import { textOf } from '../foundation/text';

type Row = Record<string, unknown>;

const isRow = (value: unknown): value is Row =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The rows of a list of purchase bills, which comes alone or beside its totals. */
export function purchaseRowsIn(data: unknown): Row[] {
  const rows = isRow(data) ? (data.purchases ?? []) : (data ?? []);
  return Array.isArray(rows) ? rows.filter(isRow) : [];
}

/** A purchase bill with its `items`. The back office sends its head flat, or apart as `purchase`. */
export function purchaseBillIn(data: unknown): Row {
  if (!isRow(data)) throw new UnreadableError('The back office sent no purchase bill.');
  const { purchase, ...rest } = data;
  return isRow(purchase) ? { ...purchase, ...rest } : data;
}

/** What somebody has noted on a purchase bill. One that was paid in parts keeps it in a record beside them. */
export function purchaseNoteIn(notes: unknown): string {
  const text = textOf(notes).trim();
  if (!text.startsWith('{')) return text;
  try {
    return textOf((JSON.parse(text) as Row).notes);
  } catch {
    return text;
  }
}
