import { mergeEdit } from '../../foundation/forms/edit';
import type { ProductForm } from './productForm';

type Entry = { key: string };

const find = <One extends Entry>(list: readonly One[], { key }: Entry): One | undefined =>
  list.find((one) => one.key === key);

/**
 * Finds entries that were added in the form and have been saved meanwhile, because an earlier save was queued or its
 * answer was lost. The saved product has other keys for them, so they are recognised by their names. Returns the
 * product's entries by the keys of the form.
 */
function findSavedEntries<One extends Entry>(
  typed: One[],
  before: One[],
  now: One[],
  nameOf: (entry: One) => string,
): Map<string, One> {
  const added = now.filter((entry) => !find(before, entry) && !find(typed, entry));
  const found = new Map<string, One>();
  // Look for the earlier names first, because an entry was saved under the name that it had then.
  for (const entry of [...before, ...typed]) {
    if (found.has(entry.key) || find(now, entry)) continue;
    const at = added.findIndex((one) => nameOf(one) === nameOf(entry));
    if (at >= 0) found.set(entry.key, ...(added.splice(at, 1) as [One]));
  }
  return found;
}

/**
 * Merges the edits of a form into the product as it is now. A colleague's new rate, for example, stays when only the
 * name was edited here.
 */
export function mergeProductForm(typed: ProductForm, before: ProductForm, now: ProductForm): ProductForm {
  const grades = findSavedEntries(typed.grades, before.grades, now.grades, ({ name }) => name.trim());
  const packs = findSavedEntries(typed.packs, before.packs, now.packs, ({ weight }) => weight.trim());
  const photos = findSavedEntries(typed.photos, before.photos, now.photos, ({ url }) => url);
  const withSavedKeys = (form: ProductForm): ProductForm => ({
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
  return mergeEdit({ was: withSavedKeys(before), is: withSavedKeys(typed) }, now);
}
