import { keyValue } from '../platform/keyValue';
import { listenerSet } from './listenerSet';

/** Hears of a stored value that could not be read and was set aside, so that staff can be told. */
export const onSetAside = listenerSet<[key: string]>();

export type OrderedStore<T> = {
  /** The stored value, or the empty one when there is none. Throws when the phone cannot read it. */
  read(): Promise<T>;
  /**
   * Reads, changes and writes back as one step: changes of one key follow each other, so none is
   * lost to another. When the phone fails to read or write, nothing is stored and the change throws.
   * A change that answers what it was given writes nothing.
   */
  change(alter: (current: T) => T): Promise<T>;
};

/**
 * A JSON value under one key of the phone's storage. Make one store for a key and share it: the order
 * of changes is kept within the store.
 */
export function orderedStore<T>(
  key: string,
  empty: T,
  isValid: (value: unknown) => boolean,
): OrderedStore<T> {
  let last: Promise<unknown> = Promise.resolve();

  const inTurn = <R>(step: () => Promise<R>): Promise<R> => {
    const mine = last.then(step);
    last = mine.catch(() => {});
    return mine;
  };

  async function load(): Promise<T> {
    const text = await keyValue.get(key);
    if (text === null) return empty;
    try {
      const value: unknown = JSON.parse(text);
      if (isValid(value)) return value as T;
    } catch {
      // Set aside below, like a value of the wrong shape.
    }
    // It may hold somebody's bills: keep it for a repair instead of writing over it.
    await keyValue.set(`${key}.unreadable.${Date.now()}`, text);
    await keyValue.remove(key);
    console.warn(`[storage] ${key} could not be read and was set aside`);
    onSetAside.tell(key);
    return empty;
  }

  return {
    read: () => inTurn(load),
    change: (alter) =>
      inTurn(async () => {
        const current = await load();
        const next = alter(current);
        if (next !== current) await keyValue.set(key, JSON.stringify(next));
        return next;
      }),
  };
}
