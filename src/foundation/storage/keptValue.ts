import { keyValue } from '../../platform/keyValue';

// For what is no great loss: it is never set aside, and nobody waits for the phone or hears that it has no room.

/** What the phone keeps under a key, none where it cannot be read. */
export async function keptValue<T>(key: string): Promise<T | null> {
  try {
    return JSON.parse((await keyValue.get(key)) ?? 'null') as T | null;
  } catch {
    return null;
  }
}

export const keepValue = (key: string, value: unknown): Promise<void> =>
  keyValue.set(key, JSON.stringify(value)).catch(() => {});
