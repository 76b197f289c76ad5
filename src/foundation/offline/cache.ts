import { files } from '../../platform/files';
import { runInSlices } from '../turns/runInSlices';
import { createMutex } from '../turns/createMutex';
import { parseInSlices, stringifyInSlices } from '../storage/slicedJson';
import { isNetworkError } from '../requests/failures';
import { netStatus } from '../requests/netStatus';
import { setInLruMap } from '../data/setInLruMap';
import { reuseInSlices } from '../data/reuseUnchanged';
import { DAY_MS, isRecent } from '../texts/time';
import { clock } from '../../platform/clock';

export type CacheEntry<T = unknown> = {
  /** When it was stored, in milliseconds since the epoch. */
  at: number;
  data: T;
};

export type CachedResult<T> = {
  data: T;
  /** Whether the data comes from the cache. `at` then says when it was stored. */
  fromCache: boolean;
  at: number;
};

type Fetcher<T> = () => Promise<T>;
type CacheFile = { key: string; path: string };
type MemoryEntry = {
  entry: CacheEntry | null;
  sequence: number;
  /** The time in the entry's file, which can be older than the one in memory. */
  storedAt?: number;
};

const FOLDER = 'kvr-cache';
/** Unchanged data is written again only after this time, to update the time in its file. */
const REWRITE_AFTER_MS = 3_600_000;
/** Older files are deleted. Each order that was opened leaves one, which is not needed any more after some weeks. */
const MAX_AGE_MS = 30 * DAY_MS;
/** Old files are deleted only some time after the start, so that this does not slow the start down. */
const CLEANUP_DELAY_MS = 120_000;

let scope = 'anon';
let folder: Promise<void> | undefined;
/** How many entries stay in memory. There may be many more files, because each search and each order has its own. */
const MAX_IN_MEMORY = 100;
/** The latest entries that were read or written, by file path. The entry is null once it was removed. */
const memory = new Map<string, MemoryEntry>();
/** Numbers fetches and changes in the order in which they began, so that a slow answer does not replace a newer one. */
let lastSequence = 0;
const writeInOrder = createMutex();

const deleteOldFiles = (): void => void files.removeOld(FOLDER, MAX_AGE_MS).catch(() => {});

const makeFolder = (): Promise<void> =>
  (folder ??= files
    .makeFolder(FOLDER)
    .then(() => void setTimeout(deleteOldFiles, CLEANUP_DELAY_MS))
    .catch(() => {}));

/** While set, the paths of all cache files that are used are added to it. */
let trackedFiles: Set<string> | null = null;

/** Calls `read` and adds to `usedFiles` the paths of the cache files that it uses before its first `await`. */
export function trackCacheFiles<T>(usedFiles: Set<string> | null, read: () => T): T {
  const before = trackedFiles;
  trackedFiles = usedFiles;
  try {
    return read();
  } finally {
    trackedFiles = before;
  }
}

/**
 * The file for a key, in the current user's scope. Determined when a fetch begins, so that its answer is stored for
 * that user even if another one signs in meanwhile.
 */
function fileOf(key: string): CacheFile {
  const path = `${FOLDER}/${scope}__${key.replace(/[^\w.-]+/g, '_')}.json`;
  trackedFiles?.add(path);
  return { key, path };
}

/** Selects the files of a staff member, or those without an owner while nobody is signed in. */
export function setCacheScope(staffId: number | string | null | undefined): void {
  scope = staffId ? String(staffId) : 'anon';
}

/** Id of the staff member whose files are selected, for caches that exist only in memory. */
export const cacheScope = (): string => scope;

async function readFile({ path }: CacheFile): Promise<CacheEntry | null> {
  try {
    await makeFolder();
    const pieces = (await files.read(path)) ?? ['null'];
    const entry = (await runInSlices(parseInSlices(pieces))) as CacheEntry | null;
    return typeof entry?.at === 'number' ? entry : null;
  } catch {
    return null;
  }
}

async function loadEntry<T>(file: CacheFile): Promise<CacheEntry<T> | null> {
  if (!memory.has(file.path)) {
    const entry = await readFile(file);
    // A newer entry may have been saved or removed while the file was being read.
    if (entry && !memory.has(file.path))
      setInLruMap(memory, file.path, { entry, sequence: 0, storedAt: entry.at }, MAX_IN_MEMORY);
  }
  return (memory.get(file.path)?.entry ?? null) as CacheEntry<T> | null;
}

/**
 * Changes the entry in memory at once, and its file after that. Ignored if a later fetch or change was already saved.
 */
async function saveEntry(
  { key, path }: CacheFile,
  entry: CacheEntry | null,
  sequence: number,
): Promise<void> {
  const before = memory.get(path);
  if (sequence < (before?.sequence ?? 0)) return;
  const now: MemoryEntry = { entry, sequence, storedAt: before?.storedAt };
  setInLruMap(memory, path, now, MAX_IN_MEMORY);
  if (entry && entry.data === before?.entry?.data && isRecent(now.storedAt ?? 0, REWRITE_AFTER_MS)) return;
  now.storedAt = entry?.at;
  await writeInOrder(async () => {
    const newest = (memory.get(path) ?? now).entry;
    try {
      await makeFolder();
      if (newest) await files.write(path, await runInSlices(stringifyInSlices(newest)));
      else await files.remove(path);
    } catch (error) {
      if (newest) console.warn('[offlineCache] write failed', key, error);
      const kept = memory.get(path);
      if (kept) kept.storedAt = undefined;
    }
  });
}

export const getCached = <T>(key: string): Promise<CacheEntry<T> | null> => loadEntry<T>(fileOf(key));

export const setCached = (key: string, data: unknown): Promise<void> =>
  saveEntry(fileOf(key), { at: clock.now(), data }, ++lastSequence);

/** Changes cached data and keeps its time. Does nothing if there is no entry. */
export async function patchCached<T>(key: string, change: (data: T) => T): Promise<void> {
  const file = fileOf(key);
  await loadEntry(file);
  // No await between reading and writing the entry in memory, so that no other change can be lost.
  const copy = memory.get(file.path)?.entry as CacheEntry<T> | null | undefined;
  if (copy) await saveEntry(file, { at: copy.at, data: change(copy.data) }, ++lastSequence);
}

export const removeCached = (key: string): Promise<void> => saveEntry(fileOf(key), null, ++lastSequence);

/**
 * Removes the entries with these file paths, because their data has crashed a page. The back office still has the data.
 */
export async function removeCacheFiles(filePaths: Iterable<string>): Promise<void> {
  await Promise.all([...filePaths].map((path) => saveEntry({ key: path, path }, null, ++lastSequence)));
}

async function fetchAndSave<T>(file: CacheFile, fetcher: Fetcher<T>): Promise<T> {
  const sequence = ++lastSequence;
  const fresh = await fetcher();
  // Unchanged data keeps its object reference, so that it is neither rendered nor stored again.
  const data = await runInSlices(reuseInSlices(memory.get(file.path)?.entry?.data, fresh));
  void saveEntry(file, { at: clock.now(), data }, sequence);
  return data;
}

/** Always fetches, and updates the cache. Throws if that fails, even if there is cached data. */
export const fetchAndCache = <T>(key: string, fetcher: Fetcher<T>): Promise<T> =>
  fetchAndSave(fileOf(key), fetcher);

const toCachedResult = <T>({ data, at }: CacheEntry<T>): CachedResult<T> => ({ data, fromCache: true, at });

/** Network first. Returns cached data only if there is no connection, never after a refusal. */
export async function cachedFetch<T>(key: string, fetcher: Fetcher<T>): Promise<CachedResult<T>> {
  const file = fileOf(key);
  if (!netStatus.isOnline()) {
    const copy = await loadEntry<T>(file);
    if (copy) {
      fetchAndSave(file, fetcher).catch(() => {});
      return toCachedResult(copy);
    }
  }
  try {
    return { data: await fetchAndSave(file, fetcher), fromCache: false, at: clock.now() };
  } catch (error) {
    const copy = isNetworkError(error) ? await loadEntry<T>(file) : null;
    if (!copy) throw error;
    netStatus.markOffline();
    return toCachedResult(copy);
  }
}

/** `cachedFetch` for a page. When the user has asked for fresh data (`forceRefresh`), cached data is not returned. */
export const cachedFetchUnlessForced = async <T>(
  key: string,
  fetcher: Fetcher<T>,
  forceRefresh = false,
): Promise<CachedResult<T>> =>
  forceRefresh
    ? { data: await fetchAndCache(key, fetcher), fromCache: false, at: clock.now() }
    : cachedFetch(key, fetcher);

/**
 * Caches the raw answer and returns what `read` parses from it. An answer that cannot be parsed does not replace the
 * cached one.
 */
export async function cachedFetchAndParse<Raw, T>(
  key: string,
  fetcher: Fetcher<Raw>,
  read: (answer: Raw) => T | Promise<T>,
  forceRefresh?: boolean,
): Promise<T> {
  let fresh: { answer: Raw; content: T } | undefined;
  const fetchAndParse = async (): Promise<Raw> => {
    const answer = await fetcher();
    fresh = { answer, content: await read(answer) };
    return answer;
  };
  const { data } = await cachedFetchUnlessForced(key, fetchAndParse, forceRefresh);
  return fresh?.answer === data ? fresh.content : read(data);
}

/**
 * Cache first. Returns cached data at once, and calls `onFresh` with the fresh data later. Without cached data it waits
 * for the answer.
 */
export async function cacheFirst<T>(
  key: string,
  fetcher: Fetcher<T>,
  onFresh?: (data: T) => void,
): Promise<CachedResult<T>> {
  const file = fileOf(key);
  const copy = await loadEntry<T>(file);
  const fresh = fetchAndSave(file, fetcher);
  if (!copy) return { data: await fresh, fromCache: false, at: clock.now() };
  fresh.then(onFresh, (error: unknown) => {
    if (isNetworkError(error)) netStatus.markOffline();
  });
  return toCachedResult(copy);
}
