import { useState } from 'react';

/**
 * Keeps the rows of a sorted or filtered list in the order in which they were first shown. A row that is switched on or
 * off would otherwise jump away, and a second tap to undo it would hit the next row's switch. `asked` identifies the
 * filter and sorting, and is empty while the list is loading. `all` also contains the rows that the filter no longer
 * matches.
 */
export function useStableRowOrder<Row>(
  listed: readonly Row[],
  all: readonly Row[],
  keyOf: (row: Row) => string | number,
  asked: string,
): readonly Row[] {
  const [fixed, setFixed] = useState<{ asked: string; keys: (string | number)[] }>({ asked: '', keys: [] });
  if (fixed.asked !== asked && (!asked || listed.length)) setFixed({ asked, keys: listed.map(keyOf) });
  if (fixed.asked !== asked || !asked) return listed;
  const rows = new Map(all.map((row) => [keyOf(row), row]));
  const fixedKeys = new Set(fixed.keys);
  return [
    ...fixed.keys.flatMap((key) => rows.get(key) ?? []),
    ...listed.filter((row) => !fixedKeys.has(keyOf(row))),
  ];
}
