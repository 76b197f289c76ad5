import { ADMIN_HOST, MEDIA_HOST } from '../config';

const SCHEME = /^(?:https?:\/\/|(?:https?|data|blob|file):)/i;
const ADMIN = ADMIN_HOST.replace(SCHEME, '').toLowerCase();

/** An uploaded picture by its stored path, whichever of the folder's names that uses. */
const upload = (path: string): string =>
  `${MEDIA_HOST}/media/uploads/${path.replace(/^\/+/, '').replace(/^(media\/)?uploads\//, '')}`;

/** The address of a picture that the back office names by address, path or file name; null for none. */
export function imageUrl(stored: unknown): string | null {
  const text = typeof stored === 'string' ? stored.trim() : '';
  if (!text) return null;
  if (!SCHEME.test(text)) return upload(text);
  // Uploads have moved to a host of their own; older records name the admin host.
  const address = text.replace(SCHEME, '');
  const path = address.toLowerCase().startsWith(`${ADMIN}/`) ? address.slice(ADMIN.length) : '';
  return /^\/(media\/)?uploads\//.test(path) ? upload(path) : text;
}

/** The address of a picture or video; an empty text for none. */
export const resolveMediaUrl = (stored: unknown): string => imageUrl(stored) ?? '';

/** Whether an address or path leads to a video. */
export const isVideoUrl = (address: string | null | undefined): boolean =>
  /\.(mp4|mov|webm|m4v)(?=$|[?#])/i.test(address?.trim() ?? '');
