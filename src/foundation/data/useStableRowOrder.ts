import { useState } from 'react';

/**
 * Keeps the rows of a sorted or filtered list in the order in which they were first shown. A row that is switched on or
 * off would otherwise jump away, and a second tap to undo it would hit the next row's switch. `listKey` identifies the
 * filter and sorting, and is empty while the list is loading. `all` also contains the rows that the filter no longer
 * matches.
 */
export function useStableRowOrder<Row>(
  listed: readonly Row[],
  all: readonly Row[],
  keyOf: (row: Row) => string | number,
  listKey: string,
): readonly Row[] {
  const [fixed, setFixed] = useState<{ listKey: string; keys: (string | number)[] }>({
    listKey: '',
    keys: [],
  });
  if (fixed.listKey !== listKey && (!listKey || listed.length))
    setFixed({ listKey, keys: listed.map(keyOf) });
  if (fixed.listKey !== listKey || !listKey) return listed;
  const rows = new Map(all.map((row) => [keyOf(row), row]));
  const fixedKeys = new Set(fixed.keys);
  return [
    ...fixed.keys.flatMap((key) => rows.get(key) ?? []),
    ...listed.filter((row) => !fixedKeys.has(keyOf(row))),
  ];
}
