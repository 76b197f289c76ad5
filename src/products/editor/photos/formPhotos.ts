import { isVideoUrl } from '../../../foundation/links/mediaUrl';
import { newPhotoEntry, type PhotoEntry, type ProductForm } from '../productForm';

/** URL of a grade's own picture; empty for none. */
export const photoOfGrade = ({ photos }: Pick<ProductForm, 'photos'>, key: string): string =>
  photos.find(({ grade }) => grade === key)?.url ?? '';

/**
 * Adds a picture to the product, or replaces the picture of a grade. The first picture becomes the cover,
 * but never a video.
 */
export function withPhoto(form: ProductForm, url: string, grade = ''): ProductForm {
  if (!url || (grade && !form.grades.some(({ key }) => key === grade))) return form;
  const others = grade ? form.photos.filter((photo) => photo.grade !== grade) : form.photos;
  const isThere = !grade && others.some((photo) => photo.url === url);
  return {
    ...form,
    cover: form.cover || (isVideoUrl(url) ? '' : url),
    photos: isThere ? others : [...others, newPhotoEntry(url, grade)],
  };
}

/** Replaces the local URL of a picture with that of its upload, wherever the form still uses it. */
export const withUploadedUrl = (form: ProductForm, local: string, url: string): ProductForm => ({
  ...form,
  cover: form.cover === local ? url : form.cover,
  photos: form.photos.map((photo) => (photo.url === local ? { ...photo, url } : photo)),
});

export const withoutPhoto = (form: ProductForm, url: string): ProductForm => ({
  ...form,
  photos: form.photos.filter((photo) => photo.url !== url),
});

export const photosBesideCover = ({ cover, photos }: ProductForm): PhotoEntry[] =>
  photos.filter(({ url }) => url !== cover);

/** The URLs of all pictures in the form, without duplicates. */
export const photoUrlsIn = ({ cover, photos }: ProductForm): string[] => [
  ...new Set([cover, ...photos.map(({ url }) => url)].filter(Boolean)),
];
