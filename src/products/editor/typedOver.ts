import { isRecord } from '../../foundation/records/rows';
import { isSame } from './isSame';
import type { ProductForm } from './productForm';

type Entry = { key: string };

const isEntries = (value: unknown): value is Entry[] =>
  Array.isArray(value) && value.every((one) => isRecord(one) && 'key' in one);

/** Entries that were added or removed on either side are added or removed in the end. */
function entriesOver(typed: Entry[], before: Entry[], now: Entry[]): Entry[] {
  const find = (list: Entry[], { key }: Entry) => list.find((one) => one.key === key);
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

/** A grade that had no id when the form was filled may have one by now: it is the same grade. */
function withIds(form: ProductForm, before: ProductForm, now: ProductForm): ProductForm {
  const known = new Map(
    before.grades.flatMap(({ id, key, name }) => {
      const twin = id ? undefined : now.grades.find((grade) => grade.id && grade.name === name);
      return twin ? [[key, twin] as const] : [];
    }),
  );
  if (!known.size) return form;
  return {
    ...form,
    grades: form.grades.map((grade) => {
      const twin = known.get(grade.key);
      return twin ? { ...grade, id: twin.id, key: twin.key } : grade;
    }),
    photos: form.photos.map((photo) => ({ ...photo, grade: known.get(photo.grade)?.key ?? photo.grade })),
  };
}

/**
 * What somebody has typed over a form as it was filled, laid over what the back office says by now: a
 * colleague's new rate is not set back by whoever mends the name.
 */
export const typedOver = (typed: ProductForm, before: ProductForm, now: ProductForm): ProductForm =>
  over(withIds(typed, before, now), withIds(before, before, now), now);
