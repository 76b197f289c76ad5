type Tree = Record<string, unknown>;

const isTree = (value: unknown): value is Tree => typeof value === 'object' && value !== null;

/** A record's place in a list changes, its id does not. */
const idOf = (value: unknown): unknown => (isTree(value) ? value.id : undefined);

function keepList(before: unknown[], after: unknown[]): unknown[] {
  let known: Map<unknown, unknown> | undefined;
  const formerOf = (value: unknown, place: number): unknown => {
    const id = idOf(value);
    if (id === undefined || idOf(before[place]) === id) return before[place];
    known ??= new Map(before.map((one) => [idOf(one), one]));
    return known.get(id);
  };
  const kept = after.map((value, place) => keepSame(formerOf(value, place), value));
  return kept.length === before.length && kept.every((value, place) => value === before[place])
    ? before
    : kept;
}

/**
 * Fresh data in which everything that says the same as before is the very same object, at any depth:
 * what is drawn from it need not be drawn again. Records of a list are known by their `id`.
 */
export function keepSame<T>(before: unknown, after: T): T {
  if (before === after || !isTree(before) || !isTree(after)) return after;
  if (Array.isArray(before) || Array.isArray(after))
    return (Array.isArray(before) && Array.isArray(after) ? keepList(before, after) : after) as T;
  const names = Object.keys(after);
  const kept: Tree = {};
  let isSame = names.length === Object.keys(before).length;
  for (const name of names) {
    kept[name] = keepSame(before[name], after[name]);
    isSame &&= kept[name] === before[name];
  }
  return (isSame ? before : kept) as T;
}
