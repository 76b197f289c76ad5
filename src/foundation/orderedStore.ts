import { keyValue } from '../platform/keyValue';
import { inTurn } from './inTurn';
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
  /** Writes a whole new value without looking at the old one, in its turn behind earlier changes. */
  replace(value: T): Promise<void>;
};

/**
 * A JSON value under one key of the phone's storage. Make one store for a key and share it: the order
 * of changes is kept within the store.
 */
export function orderedStore<T>(
  key: string,
  empty: T,
  isValid: (value: unknown) => boolean,
  parse: (text: string) => unknown = JSON.parse,
): OrderedStore<T> {
  const next = inTurn();

  async function load(): Promise<T> {
    const text = await keyValue.get(key);
    if (text === null) return empty;
    try {
      const value = parse(text);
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
    read: () => next(load),
    change: (alter) =>
      next(async () => {
        const current = await load();
        const changed = alter(current);
        if (changed !== current) await keyValue.set(key, JSON.stringify(changed));
        return changed;
      }),
    replace: (value) => next(() => keyValue.set(key, JSON.stringify(value))),
  };
}

/**
 * Parses a text once for as long as the same one comes again, for large values that are read with
 * each keystroke. Its readers share the value and change nothing in it.
 */
export function parseOnce(): (text: string) => unknown {
  let known: string | undefined;
  let value: unknown;
  return (text) => {
    if (text !== known) {
      value = JSON.parse(text);
      known = text;
    }
    return value;
  };
}
