import { NoAnswerError } from '../../foundation/requests/failures';
import { withSoftTimeout } from '../../foundation/turns/withSoftTimeout';
import type { PickedFile } from '../../platform/photos';
import { uploadBillPhoto } from '../purchasesClient';

/** A bill's photo that is being uploaded. */
export type BillPhotoUpload = { file: PickedFile };

/** A dead connection may never report an error, so the upload counts as failed after this time. */
const UPLOAD_TIMEOUT_MS = 120_000;

async function upload({ file }: BillPhotoUpload): Promise<string> {
  const url = await withSoftTimeout(UPLOAD_TIMEOUT_MS, uploadBillPhoto(file));
  if (!url) throw new NoAnswerError();
  return url;
}

const runningUploads = new WeakMap<BillPhotoUpload, Promise<string>>();

/**
 * Waits for the upload and returns the photo's URL. Starts the upload again if it has failed, or if the app was
 * closed meanwhile.
 */
export function uploadedBillPhotoUrl(photo: BillPhotoUpload): Promise<string> {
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
export const billPhotoUrlWithin = async (ms: number, photo: BillPhotoUpload): Promise<string | null> =>
  (await withSoftTimeout(ms, uploadedBillPhotoUrl(photo)).catch(() => null)) ?? null;

export function startBillPhotoUpload(file: PickedFile): BillPhotoUpload {
  const photo = { file };
  uploadedBillPhotoUrl(photo).catch(() => {});
  return photo;
}
