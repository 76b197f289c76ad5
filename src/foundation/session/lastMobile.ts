import { keyValue } from '../../platform/keyValue';
import { isIndianMobile } from '../texts/mobile';

const KEY = 'kvr_last_staff_mobile';

/** Mobile number of the last sign-in on this phone, also after signing out. Empty if there was none. */
export async function lastMobile(): Promise<string> {
  const stored = await keyValue.get(KEY).catch(() => null);
  return stored && isIndianMobile(stored) ? stored : '';
}

/** Stores the number for the next sign-in. Ignores failures, because this only saves the user some typing. */
export function rememberMobile(mobile: string): void {
  keyValue.set(KEY, mobile).catch(() => {});
}
