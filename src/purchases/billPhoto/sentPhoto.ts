import { NoAnswerError } from '../../foundation/requests/failures';
import type { PickedFile } from '../../platform/photos';
import { uploadBillPhoto } from '../purchasesClient';

/** The picture of a bill on its way to the back office. */
export type SentPhoto = {
  /** Its address there. An upload that has failed begins anew. */
  arrival: () => Promise<string>;
};

/** A dead line tells nobody. */
const PATIENCE_MS = 120_000;

const after = (ms: number): Promise<null> => new Promise((resolve) => setTimeout(() => resolve(null), ms));

/** The picture's address, or nothing when it has not come in time. */
export const arrivedWithin = (ms: number, photo: SentPhoto): Promise<string | null> =>
  Promise.race([photo.arrival().catch(() => null), after(ms)]);

async function upload(file: PickedFile): Promise<string> {
  const url = await Promise.race([uploadBillPhoto(file), after(PATIENCE_MS)]);
  if (!url) throw new NoAnswerError();
  return url;
}

export function sendPhoto(file: PickedFile): SentPhoto {
  let underWay: Promise<string> | null = null;
  const arrival = (): Promise<string> => {
    underWay ??= upload(file).catch((error: unknown) => {
      underWay = null;
      throw error;
    });
    return underWay;
  };
  arrival().catch(() => {});
  return { arrival };
}
