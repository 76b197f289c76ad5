import { isRecord } from '../../foundation/records/rows';
import { isSame } from './isSame';
import type { ProductForm } from './productForm';

type Entry = { key: string };

const isEntries = (value: unknown): value is Entry[] =>
  Array.isArray(value) && value.every((one) => isRecord(one) && 'key' in one);

const find = <One extends Entry>(list: readonly One[], { key }: Entry): One | undefined =>
  list.find((one) => one.key === key);

/** Entries that were added or removed on either side are added or removed in the end. */
function entriesOver(typed: Entry[], before: Entry[], now: Entry[]): Entry[] {
  const kept = typed.flatMap((entry) => {
    const was = find(before, entry);
    const is = find(now, entry);
    if (!was) return entry;
    // Gone elsewhere, it stays only where somebody has typed in it.
    if (!is) return isSame(entry, was) ? [] : entry;
    return over(entry, was, is);
  });
  return [...kept, ...now.filter((entry) => !find(before, entry) && !find(typed, entry))];
}

function over<T>(typed: T, before: T, now: T): T {
  if (isSame(typed, before)) return now;
  if (isEntries(typed) && isEntries(before) && isEntries(now)) return entriesOver(typed, before, now) as T;
  if (!isRecord(typed) || !isRecord(before) || !isRecord(now)) return typed;
  const names = new Set([...Object.keys(now), ...Object.keys(typed)]);
  return Object.fromEntries(
    [...names].map((name) => [name, over(typed[name], before[name], now[name])]),
  ) as T;
}

/**
 * What was added to a form may be in the book by now, under a key that the book gave it: its save waited on the phone,
 * or went through without an answer. Entries of one name that came to be on both sides are one and the same.
 */
function bookedSince<One extends Entry>(
  typed: One[],
  before: One[],
  now: One[],
  nameOf: (entry: One) => string,
): Map<string, One> {
  const added = now.filter((entry) => !find(before, entry) && !find(typed, entry));
  const found = new Map<string, One>();
  // What it was called when it was saved counts, not what it is to be called.
  for (const entry of [...before, ...typed]) {
    if (found.has(entry.key) || find(now, entry)) continue;
    const at = added.findIndex((one) => nameOf(one) === nameOf(entry));
    if (at >= 0) found.set(entry.key, ...(added.splice(at, 1) as [One]));
  }
  return found;
}

/**
 * What somebody has typed over a form as it was filled, laid over what the back office says by now: a
 * colleague's new rate is not set back by whoever mends the name.
 */
export function typedOver(typed: ProductForm, before: ProductForm, now: ProductForm): ProductForm {
  const grades = bookedSince(typed.grades, before.grades, now.grades, ({ name }) => name.trim());
  const packs = bookedSince(typed.packs, before.packs, now.packs, ({ weight }) => weight.trim());
  const photos = bookedSince(typed.photos, before.photos, now.photos, ({ url }) => url);
  const renamed = (form: ProductForm): ProductForm => ({
    ...form,
    grades: form.grades.map((grade) => {
      const { id, key } = grades.get(grade.key) ?? grade;
      return { ...grade, id, key };
    }),
    packs: form.packs.map((pack) => ({ ...pack, key: (packs.get(pack.key) ?? pack).key })),
    photos: form.photos.map((photo) => ({
      ...photo,
      key: (photos.get(photo.key) ?? photo).key,
      grade: grades.get(photo.grade)?.key ?? photo.grade,
    })),
  });
  return over(renamed(typed), renamed(before), now);
}
