import { orderedStore } from './orderedStore';

type NotedList<Entry> = {
  /** Brings it from the phone, once. */
  load(): Promise<void>;
  /** The list at this moment, for those who have loaded it: what they find and what they change is one step. */
  now(): readonly Entry[];
  /** Changes the list, and the phone's own; ends when that is stored, or cannot be. */
  alter(change: (list: readonly Entry[]) => Entry[]): Promise<void>;
};

/**
 * A list that counts from memory and outlives the app as far as the phone can keep it: nobody waits for the phone, and
 * where it cannot read or write, work goes on all the same. One that could not be read is not written over.
 */
export function notedList<Entry>(
  key: string,
  isSound: (entry: Partial<Entry> | null) => boolean,
): NotedList<Entry> {
  const store = orderedStore<Entry>(key, isSound);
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
