import { ADMIN_HOST, MEDIA_HOST } from '../config';

const SCHEME = /^(?:https?:\/\/|(?:https?|data|blob|file):)/i;
const ADMIN_DOMAIN = ADMIN_HOST.replace(SCHEME, '').toLowerCase();

/** The URL of an uploaded picture. Stored paths begin with "uploads/", with "media/uploads/" or with neither. */
const uploadUrl = (path: string): string =>
  `${MEDIA_HOST}/media/uploads/${path.replace(/^\/+/, '').replace(/^(media\/)?uploads\//, '')}`;

/** The URL of a picture that a record gives as a URL, a path or a file name. Null if there is none. */
export function imageUrl(stored: unknown): string | null {
  const text = typeof stored === 'string' ? stored.trim() : '';
  if (!text) return null;
  if (!SCHEME.test(text)) return uploadUrl(text);
  // Uploads have moved to their own host, but older records still name the admin host.
  const address = text.replace(SCHEME, '');
  const path = address.toLowerCase().startsWith(`${ADMIN_DOMAIN}/`) ? address.slice(ADMIN_DOMAIN.length) : '';
  return /^\/(media\/)?uploads\//.test(path) ? uploadUrl(path) : text;
}

/** Like `imageUrl`, but for videos too, and with an empty text instead of null. */
export const resolveMediaUrl = (stored: unknown): string => imageUrl(stored) ?? '';

export const isVideoUrl = (address: string | null | undefined): boolean =>
  /\.(mp4|mov|webm|m4v)(?=$|[?#])/i.test(address?.trim() ?? '');
