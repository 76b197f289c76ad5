import { ADMIN_HOST, SITE_HOST } from '../../foundation/config';
import { imageUrl } from '../../foundation/links/mediaUrl';
import { textOf } from '../../foundation/texts/text';

/** The hosts that served uploaded pictures before the media host did. */
const EARLIER_HOSTS = ['localhost', '127.0.0.1', ADMIN_HOST.replace(/^https?:\/\//, '')];

/** The URL of a picture from the factory's records; empty if there is none. */
export function formatProductImage(stored: unknown): string {
  const path = textOf(stored).trim();
  if (/^\/?wp-content\//.test(path)) return `${SITE_HOST}/${path.replace(/^\//, '')}`;
  const upload = path.indexOf('/uploads/');
  const isMoved =
    upload > 0 &&
    /^https?:\/\//.test(path) &&
    EARLIER_HOSTS.some((host) => path.slice(0, upload).includes(host));
  return imageUrl(isMoved ? path.slice(upload) : path) ?? '';
}
