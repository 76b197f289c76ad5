import { keyValue } from '../../platform/keyValue';
import { inTurn } from '../turns/inTurn';
import { listenerSet } from '../turns/listenerSet';
import { clock } from '../../platform/clock';

/** Hears what a stored value held that could not be read and was set aside, so that staff can be told. */
export const onSetAside = listenerSet<[content: string]>();

type OrderedStore<Entry> = {
  /** The stored list, empty when there is none and no first one. Throws when the phone cannot read it. */
  read(): Promise<Entry[]>;
  /**
   * Reads, changes and writes back as one step: changes of one key follow each other, so none is
   * lost to another. When the phone fails to read or write, nothing is stored and the change throws.
   * A change that answers what it was given writes nothing.
   */
  change(alter: (current: Entry[]) => Entry[] | Promise<Entry[]>): Promise<Entry[]>;
  /** Writes a whole new list without looking at the old one, in its turn behind earlier changes. */
  replace(list: Entry[]): Promise<void>;
};

type Kind<Entry> = {
  /** What staff call it, in the middle of a sentence. */
  content?: string;
  parse?: (text: string) => unknown;
  /** What there is as long as nothing was stored that can be read. */
  first?: Entry[];
};

/**
 * A JSON list under one key of the phone's storage. Make one store for a key and share it: the order
 * of changes is kept within the store. Entries that are damaged hold up none of the others.
 */
export function orderedStore<Entry>(
  key: string,
  isSound: (entry: Partial<Entry> | null) => boolean,
  { content = 'some of its saved data', parse = JSON.parse, first = [] }: Kind<Entry> = {},
): OrderedStore<Entry> {
  const next = inTurn();

  async function load(): Promise<Entry[]> {
    const text = await keyValue.get(key);
    if (text === null) return first;
    let list: unknown;
    try {
      list = parse(text);
    } catch {
      // Set aside below, like a value of the wrong shape.
    }
    if (Array.isArray(list) && list.every(isSound)) return list as Entry[];
    const sound = Array.isArray(list) ? (list.filter(isSound) as Entry[]) : first;
    // The rest may be somebody's bills: keep all for a repair instead of writing over it.
    await keyValue.set(`${key}.unreadable.${clock.now()}`, text);
    await keyValue.set(key, JSON.stringify(sound));
    console.warn(`[storage] ${key} could not be read and was set aside`);
    onSetAside.tell(content);
    return sound;
  }

  return {
    read: () => next(load),
    change: (alter) =>
      next(async () => {
        const current = await load();
        const changed = await alter(current);
        if (changed !== current) await keyValue.set(key, JSON.stringify(changed));
        return changed;
      }),
    replace: (list) => next(() => keyValue.set(key, JSON.stringify(list))),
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
