import { createListStore } from './createListStore';

type WriteBehindList<Entry> = {
  /** Loads the list from the phone, once. */
  load(): Promise<void>;
  /**
   * The current list in memory, once it is loaded. Synchronous, so that nothing changes between reading it and `alter`.
   */
  now(): readonly Entry[];
  /** Changes the list in memory at once, then on the phone. Resolves when that is stored or has failed. */
  alter(change: (list: readonly Entry[]) => Entry[]): Promise<void>;
};

/**
 * A list that is used from memory and stored in the background. If the phone cannot read or write it, the list in
 * memory still works. A stored list that could not be read is not overwritten.
 */
export function createWriteBehindList<Entry>(
  key: string,
  isValid: (entry: Partial<Entry> | null) => boolean,
): WriteBehindList<Entry> {
  const store = createListStore<Entry>(key, isValid);
  const warn = (error: unknown): void => console.warn(`[storage] ${key}:`, error);
  let list: readonly Entry[] = [];
  let loaded: Promise<void> | undefined;
  return {
    load: () =>
      (loaded ??= store.read().then((stored) => {
        list = stored;
      }, warn)),
    now: () => list,
    alter(change) {
      list = change(list);
      return store.change(change).then(() => {}, warn);
    },
  };
}
