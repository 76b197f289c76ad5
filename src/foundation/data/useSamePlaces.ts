import { useState } from 'react';

/**
 * The rows of a list in the places that they had when somebody asked for it. What is switched over would belong elsewhere
 * from then on, and whoever taps once more to undo it would meet the next row's switch. `asked` says what the list is
 * asked for, and is empty while it is being read anew; `all` has the rows that are listed no more.
 */
export function useSamePlaces<Row>(
  listed: readonly Row[],
  all: readonly Row[],
  keyOf: (row: Row) => string | number,
  asked: string,
): readonly Row[] {
  const [first, setFirst] = useState<{ asked: string; keys: (string | number)[] }>({ asked: '', keys: [] });
  if (first.asked !== asked && (!asked || listed.length)) setFirst({ asked, keys: listed.map(keyOf) });
  if (first.asked !== asked || !asked) return listed;
  const rows = new Map(all.map((row) => [keyOf(row), row]));
  const known = new Set(first.keys);
  return [
    ...first.keys.flatMap((key) => rows.get(key) ?? []),
    ...listed.filter((row) => !known.has(keyOf(row))),
  ];
}
