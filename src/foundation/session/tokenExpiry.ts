import { num } from '../texts/numbers';

/**
 * When a token expires, in milliseconds since the epoch. Null if it has no expiry or is no JSON Web Token. It is then
 * used until the back office refuses it.
 */
export function tokenExpiry(token: string): number | null {
  const part = token.split('.')[1];
  if (!part) return null;
  const base64 = part.replace(/-/g, '+').replace(/_/g, '/');
  try {
    // `atob` garbles non-ASCII text, which does not matter, as only a number is read.
    const payload = JSON.parse(atob(base64.padEnd(Math.ceil(base64.length / 4) * 4, '='))) as {
      exp?: unknown;
    } | null;
    return num(payload?.exp) * 1000 || null;
  } catch {
    return null;
  }
}
