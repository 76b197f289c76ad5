import { enteredRate, namedGrades, type ProductForm } from './productForm';
import type { EditorState } from './productSession';

/** A field that somebody is led to. */
export type Place = 'name' | 'grade' | 'rate';

/** What a product cannot be saved without. */
const lacks: [place: Place, isSo: (form: ProductForm) => boolean][] = [
  ['name', ({ name }) => !name.trim()],
  ['grade', (form) => !namedGrades(form).length],
  ['rate', (form) => !namedGrades(form).some((grade) => enteredRate(grade) > 0)],
];

export type Fault = { title: string; message: string; place?: Place };

/** The first thing that stands in the way of a save. */
export function faultOf({ form, stage }: Pick<EditorState, 'form' | 'stage'>): Fault | null {
  const [place] = lacks.find(([, isSo]) => isSo(form)) ?? [];
  if (place === 'name')
    return { place, title: 'Product Name Required', message: 'Type the product name first.' };
  if (stage === 'loading')
    return { title: 'Still Loading', message: 'This product is still loading. Save again in a moment.' };
  if (stage === 'failed')
    return {
      title: 'Product Not Loaded',
      message:
        "This product's full details are not on the phone (no internet), and saving now would erase them. Open it again when online.",
    };
  if (place === 'grade')
    return {
      place,
      title: 'Grade Required',
      message: 'Add at least one grade (e.g. Regular) with a selling rate.',
    };
  if (place)
    return { place, title: 'Selling Rate Required', message: `Enter the selling rate per ${form.unit}.` };
  return null;
}
