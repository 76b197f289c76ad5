import { num } from '../foundation/numbers';

/** One record as the back office sends it: numbers may be texts, and any field may be missing. */
export type Row = Record<string, unknown>;

/** The rows of a reply, which comes as a list or as a record that holds the list as `data`. */
export function rowsIn(reply: unknown): Row[] {
  const list = Array.isArray(reply) ? reply : (reply as Row | null | undefined)?.data;
  return Array.isArray(list) ? (list as Row[]) : [];
}

/** A number with a usual value for a missing field; null says "none" and counts 0. */
export const numOr = (value: unknown, usual: number): number =>
  num(value, value === null || value === '' ? 0 : usual);

/** A number, or null where the back office has none. */
export const numOrNull = (value: unknown): number | null =>
  value === null || value === undefined ? null : num(value);

/** A switch: 1, true and their texts are on, 0 and its text are off. */
export const isSet = (value: unknown): boolean => Boolean(value) && value !== '0';
