import { NoAnswerError } from '../../foundation/requests/failures';
import type { PickedFile } from '../../platform/photos';
import { uploadBillPhoto } from '../purchasesClient';

/** The picture of a bill on its way to the back office. */
export type SentPhoto = { file: PickedFile };

/** A dead line tells nobody. */
const PATIENCE_MS = 120_000;

const after = (ms: number): Promise<null> => new Promise((resolve) => setTimeout(() => resolve(null), ms));

async function upload({ file }: SentPhoto): Promise<string> {
  const url = await Promise.race([uploadBillPhoto(file), after(PATIENCE_MS)]);
  if (!url) throw new NoAnswerError();
  return url;
}

const underWay = new WeakMap<SentPhoto, Promise<string>>();

/** Its address there. An upload that has failed, or ended with the app, begins anew. */
export function arrivalOf(photo: SentPhoto): Promise<string> {
  const arrival =
    underWay.get(photo) ??
    upload(photo).catch((error: unknown) => {
      underWay.delete(photo);
      throw error;
    });
  underWay.set(photo, arrival);
  return arrival;
}

/** The picture's address, or nothing when it has not come in time. */
export const arrivedWithin = (ms: number, photo: SentPhoto): Promise<string | null> =>
  Promise.race([arrivalOf(photo).catch(() => null), after(ms)]);

export function sendPhoto(file: PickedFile): SentPhoto {
  const photo = { file };
  arrivalOf(photo).catch(() => {});
  return photo;
}
