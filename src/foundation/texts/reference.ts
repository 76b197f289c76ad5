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
 * A reference that the back office knows a write by, so that a repeated one is not booked twice:
 * prefix, the moment and eight random characters.
 */
export const newReference = (prefix: string): string =>
  `${prefix}-${clock.now().toString(36)}-${randomText(8)}`;

/** Tells whether something is still the same, in hexadecimal digits. */
export const digestOf = (content: unknown): string =>
  bytesToHex(sha256(utf8ToBytes(JSON.stringify(content))));
