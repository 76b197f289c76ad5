import { keyValue } from '../../platform/keyValue';

/** What the phone keeps under a key, none where it cannot be read. For what is no great loss: it is never set aside. */
export async function keptValue<T>(key: string): Promise<T | null> {
  try {
    return JSON.parse((await keyValue.get(key)) ?? 'null') as T | null;
  } catch {
    return null;
  }
}
