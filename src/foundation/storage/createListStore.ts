import { keyValue } from '../../platform/keyValue';
import { createMutex } from '../turns/createMutex';
import { createEmitter } from '../turns/createEmitter';
import { clock } from '../../platform/clock';

/** Fires when a damaged value was moved to another key. Listeners get a description of it for the staff. */
export const onDamagedData = createEmitter<[content: string]>();

type ListStore<Entry> = {
  /** The stored list, or `initial` if there is none. Throws if the phone cannot read it. */
  read(): Promise<Entry[]>;
  /**
   * Reads, changes and writes the list. Changes run one after another, so that none overwrites another. Throws if the
   * phone fails to read or write; the stored list then stays as it was. If `alter` returns the same array, nothing is
   * written.
   */
  change(alter: (current: Entry[]) => Entry[] | Promise<Entry[]>): Promise<Entry[]>;
  /** Replaces the list without reading it, after earlier changes have ended. */
  replace(list: Entry[]): Promise<void>;
};

type Options<Entry> = {
  /** Describes the data in the alert about damaged data, in the middle of a sentence. */
  content?: string;
  parse?: (text: string) => unknown;
  /** The list if nothing is stored or the stored text is damaged. */
  initial?: Entry[];
};

/**
 * A JSON list under one key of the phone's storage. Create only one store for each key, as changes are run one after
 * another only within a store. Damaged entries are removed, and the others stay usable.
 */
export function createListStore<Entry>(
  key: string,
  isValid: (entry: Partial<Entry> | null) => boolean,
  { content = 'some of its saved data', parse = JSON.parse, initial = [] }: Options<Entry> = {},
): ListStore<Entry> {
  const runExclusive = createMutex();

  async function load(): Promise<Entry[]> {
    const text = await keyValue.get(key);
    if (text === null) return initial;
    let list: unknown;
    try {
      list = parse(text);
    } catch {
      // Moved to another key below, like a value of the wrong type.
    }
    if (Array.isArray(list) && list.every(isValid)) return list as Entry[];
    const valid = Array.isArray(list) ? (list.filter(isValid) as Entry[]) : initial;
    // The damaged data may be unsent bills, so keep the whole text under another key for a repair.
    await keyValue.set(`${key}.unreadable.${clock.now()}`, text);
    await keyValue.set(key, JSON.stringify(valid));
    console.warn(`[storage] ${key} could not be read and was set aside`);
    onDamagedData.emit(content);
    return valid;
  }

  return {
    read: () => runExclusive(load),
    change: (alter) =>
      runExclusive(async () => {
        const current = await load();
        const changed = await alter(current);
        if (changed !== current) await keyValue.set(key, JSON.stringify(changed));
        return changed;
      }),
    replace: (list) => runExclusive(() => keyValue.set(key, JSON.stringify(list))),
  };
}

/**
 * Creates a `JSON.parse` that remembers its last result, for large values that are read at each keystroke. Callers get
 * the same object and must not change it.
 */
export function createMemoizedJsonParse(): (text: string) => unknown {
  let lastText: string | undefined;
  let value: unknown;
  return (text) => {
    if (text !== lastText) {
      value = JSON.parse(text);
      lastText = text;
    }
    return value;
  };
}
