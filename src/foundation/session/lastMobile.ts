import { keyValue } from '../../platform/keyValue';
import { isIndianMobile } from '../texts/mobile';

const KEY = 'kvr_last_staff_mobile';

/** The number that signed in last on this phone; it stays after signing out. Empty when there is none. */
export async function lastMobile(): Promise<string> {
  const stored = await keyValue.get(KEY).catch(() => null);
  return stored && isIndianMobile(stored) ? stored : '';
}

/** A convenience: nobody is kept from signing in, or waits, because the phone could not store it. */
export function rememberMobile(mobile: string): void {
  keyValue.set(KEY, mobile).catch(() => {});
}
