/**
 * Groups a list by key, in the order in which the keys first appear. The phone's JavaScript engine has no
 * Object.groupBy.
 */
export function groupBy<T>(list: readonly T[], keyOf: (item: T) => string): [key: string, members: T[]][] {
  const groups = new Map<string, T[]>();
  for (const item of list) {
    const key = keyOf(item);
    const members = groups.get(key);
    if (members) members.push(item);
    else groups.set(key, [item]);
  }
  return [...groups];
}
