import { sha256 } from '@noble/hashes/sha2';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils';
import { clock } from '../../platform/clock';

/** Random lower-case letters and digits. */
export function randomText(length: number): string {
  let text = '';
  while (text.length < length) text += Math.floor(Math.random() * 36).toString(36);
  return text;
}

/**
 * A unique id: the prefix, the time and eight random characters. It also serves as the idempotency key of a
 * write, which the back office books only once even if it is sent again.
 */
export const createUniqueId = (prefix: string): string =>
  `${prefix}-${clock.now().toString(36)}-${randomText(8)}`;

/** A hash of any JSON value (SHA-256 in hexadecimal digits), to find out whether it has changed. */
export const jsonHash = (content: unknown): string =>
  bytesToHex(sha256(utf8ToBytes(JSON.stringify(content))));
