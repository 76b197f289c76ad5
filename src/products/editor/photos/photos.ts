import { isVideoUrl } from '../../../foundation/links/mediaUrl';
import { newPhoto, type PhotoEntry, type ProductForm } from '../productForm';

/** The picture that a grade is shown by. */
export const photoOfGrade = ({ photos }: Pick<ProductForm, 'photos'>, key: string): string =>
  photos.find(({ grade }) => grade === key)?.url ?? '';

/** Gives a product, or one of its grades, a picture. The first one becomes its cover; a video never does. */
export function withPhoto(form: ProductForm, url: string, grade = ''): ProductForm {
  if (!url || (grade && !form.grades.some(({ key }) => key === grade))) return form;
  const others = grade ? form.photos.filter((photo) => photo.grade !== grade) : form.photos;
  const isThere = !grade && others.some((photo) => photo.url === url);
  return {
    ...form,
    cover: form.cover || (isVideoUrl(url) ? '' : url),
    photos: isThere ? others : [...others, newPhoto(url, grade)],
  };
}

/** An uploaded picture takes the place of the phone's own, wherever that still is. */
export const withAddress = (form: ProductForm, local: string, url: string): ProductForm => ({
  ...form,
  cover: form.cover === local ? url : form.cover,
  photos: form.photos.map((photo) => (photo.url === local ? { ...photo, url } : photo)),
});

export const withoutPhoto = (form: ProductForm, url: string): ProductForm => ({
  ...form,
  photos: form.photos.filter((photo) => photo.url !== url),
});

/** All that the strip shows beside the cover. */
export const photosBesideCover = ({ cover, photos }: ProductForm): PhotoEntry[] =>
  photos.filter(({ url }) => url !== cover);

/** Every address that the form shows a picture from. */
export const addressesIn = ({ cover, photos }: ProductForm): string[] => [
  ...new Set([cover, ...photos.map(({ url }) => url)].filter(Boolean)),
];
