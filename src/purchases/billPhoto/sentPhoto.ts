import { NoAnswerError } from '../../foundation/requests/failures';
import { unlessSlow } from '../../foundation/turns/unlessSlow';
import type { PickedFile } from '../../platform/photos';
import { uploadBillPhoto } from '../purchasesClient';

/** The picture of a bill on its way to the back office. */
export type SentPhoto = { file: PickedFile };

/** A dead line tells nobody. */
const PATIENCE_MS = 120_000;

async function upload({ file }: SentPhoto): Promise<string> {
  const url = await unlessSlow(PATIENCE_MS, uploadBillPhoto(file));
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
export const arrivedWithin = async (ms: number, photo: SentPhoto): Promise<string | null> =>
  (await unlessSlow(ms, arrivalOf(photo)).catch(() => null)) ?? null;

export function sendPhoto(file: PickedFile): SentPhoto {
  const photo = { file };
  arrivalOf(photo).catch(() => {});
  return photo;
}
