import { keyValue } from '../../platform/keyValue';

// For small values that may be lost: failed reads and writes are ignored, and damaged values are not kept for a repair.

/** The stored JSON value, or null if there is none or it cannot be read. */
export async function readStoredValue<T>(key: string): Promise<T | null> {
  try {
    return JSON.parse((await keyValue.get(key)) ?? 'null') as T | null;
  } catch {
    return null;
  }
}

export const storeValue = (key: string, value: unknown): Promise<void> =>
  keyValue.set(key, JSON.stringify(value)).catch(() => {});
