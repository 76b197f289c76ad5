/** Sets an entry as the newest one. If the map then has more than `maxEntries`, deletes the oldest and returns its key. */
export function setInLruMap<Key, Value>(
  map: Map<Key, Value>,
  key: Key,
  value: Value,
  maxEntries: number,
): Key | undefined {
  map.delete(key);
  map.set(key, value);
  const [oldest] = map.keys();
  if (map.size <= maxEntries || oldest === undefined) return undefined;
  map.delete(oldest);
  return oldest;
}
