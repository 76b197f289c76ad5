import { NoAnswerError } from '../../foundation/requests/failures';
import { unlessSlow } from '../../foundation/turns/unlessSlow';
import type { PickedFile } from '../../platform/photos';
import { uploadBillPhoto } from '../purchasesClient';

/** A bill's photo that is being uploaded. */
export type SentPhoto = { file: PickedFile };

/** A dead connection may never report an error, so the upload counts as failed after this time. */
const UPLOAD_TIMEOUT_MS = 120_000;

async function upload({ file }: SentPhoto): Promise<string> {
  const url = await unlessSlow(UPLOAD_TIMEOUT_MS, uploadBillPhoto(file));
  if (!url) throw new NoAnswerError();
  return url;
}

const runningUploads = new WeakMap<SentPhoto, Promise<string>>();

/**
 * Waits for the upload and returns the photo's URL. The upload starts again if it has failed or was ended
 * with the app.
 */
export function arrivalOf(photo: SentPhoto): Promise<string> {
  const running =
    runningUploads.get(photo) ??
    upload(photo).catch((error: unknown) => {
      runningUploads.delete(photo);
      throw error;
    });
  runningUploads.set(photo, running);
  return running;
}

/** The photo's URL, or null when the upload does not finish in time. */
export const arrivedWithin = async (ms: number, photo: SentPhoto): Promise<string | null> =>
  (await unlessSlow(ms, arrivalOf(photo)).catch(() => null)) ?? null;

export function sendPhoto(file: PickedFile): SentPhoto {
  const photo = { file };
  arrivalOf(photo).catch(() => {});
  return photo;
}
