import { JSON_API_URL } from '../foundation/config';
import { NoAnswerError } from '../foundation/requests/failures';
import { authHeaders } from '../foundation/session/token';
import { type DownloadedFile, downloads } from '../platform/downloads';
import { share } from '../platform/share';
import type { GiftPage } from './giftClient';

/** Replaces special characters, because a slash in the code would put the file into another folder. */
const fileName = (code: string): string => `gift-${code.replace(/[^\w-]+/g, '_')}.png`;

/** Downloads the QR code of a gift page as a PNG file, to be shared with other apps. */
export async function fetchGiftQr({ id, code }: Pick<GiftPage, 'id' | 'code'>): Promise<DownloadedFile> {
  const address = `${JSON_API_URL}/gifts/${id}/qr.png`;
  const file = await downloads.fetch(address, fileName(code), await authHeaders()).catch((cause: unknown) => {
    throw new NoAnswerError(undefined, { cause });
  });
  if (file.status !== 200) {
    void downloads.drop(file.uri).catch(() => {});
    throw new Error('Could not make the QR image');
  }
  if (!share.takesFiles()) throw new Error('Sharing is not available on this phone');
  return { ...file, type: 'image/png' };
}
