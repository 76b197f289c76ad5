import { files } from '../../platform/files';
import { inParts } from '../turns/inParts';
import { inTurn } from '../turns/inTurn';
import { longJson, parseLong } from '../storage/longJson';
import { isNetworkError } from '../requests/failures';
import { netStatus } from '../requests/netStatus';
import { keepLatest } from '../data/keepLatest';
import { keepSame } from '../data/keepSame';
import { DAY_MS, isRecent } from '../texts/time';
import { clock } from '../../platform/clock';

export type CacheEntry<T = unknown> = {
  /** When it was stored, in milliseconds since the epoch. */
  at: number;
  data: T;
};

export type CachedResult<T> = {
  data: T;
  /** The data is a stored copy of the age that `at` tells. */
  fromCache: boolean;
  at: number;
};

type Fetcher<T> = () => Promise<T>;
type CacheFile = { key: string; path: string };
type Kept = {
  entry: CacheEntry | null;
  turn: number;
  /** The age that its file tells. */
  filedAt?: number;
};

const FOLDER = 'kvr-cache';
/** What stays the same is written again only so that its copy tells its age. */
const REFILE_MS = 3_600_000;
/** Each order leaves a copy behind, which nobody looks for any more after some weeks. */
const KEPT_MS = 30 * DAY_MS;
/** Whoever has just opened the app has the phone to himself. */
const TIDY_AFTER_MS = 120_000;

let scope = 'anon';
let folder: Promise<void> | undefined;
/** So many files are known at a time: each search and order that somebody opens has its own. */
const MOST_KNOWN = 100;
/** What this run knows of a file; its entry is null once it was removed. */
const memory = new Map<string, Kept>();
/** Counts reads and changes in the order of their start: an answer never replaces a later one's. */
let turns = 0;
const nextOnDisk = inTurn();

const tidy = (): void => void files.removeOld(FOLDER, KEPT_MS).catch(() => {});

const makeFolder = (): Promise<void> =>
  (folder ??= files
    .makeFolder(FOLDER)
    .then(() => void setTimeout(tidy, TIDY_AFTER_MS))
    .catch(() => {}));

/** Where the files are noted of which copies are asked for. */
let noted: Set<string> | null = null;

/** Starts a reading and notes the copies that it asks for at once. */
export function notingCopies<T>(copies: Set<string> | null, read: () => T): T {
  const before = noted;
  noted = copies;
  try {
    return read();
  } finally {
    noted = before;
  }
}

/** The entry's file. Taken when a read starts, so that its answer stays with whoever asked for it. */
function fileOf(key: string): CacheFile {
  const path = `${FOLDER}/${scope}__${key.replace(/[^\w.-]+/g, '_')}.json`;
  noted?.add(path);
  return { key, path };
}

/** Points the cache at a staff member's own files, or at nobody's. */
export function setCacheScope(staffId: number | string | null | undefined): void {
  scope = staffId ? String(staffId) : 'anon';
}

/** Whose files those are, for what is held in memory alone. */
export const cacheScope = (): string => scope;

async function readFile({ path }: CacheFile): Promise<CacheEntry | null> {
  try {
    await makeFolder();
    const pieces = (await files.read(path)) ?? ['null'];
    const entry = (await inParts(parseLong(pieces))) as CacheEntry | null;
    return typeof entry?.at === 'number' ? entry : null;
  } catch {
    return null;
  }
}

async function copyIn<T>(file: CacheFile): Promise<CacheEntry<T> | null> {
  if (!memory.has(file.path)) {
    const entry = await readFile(file);
    // Something newer may have come, or gone, while the phone was reading.
    if (entry && !memory.has(file.path))
      keepLatest(memory, file.path, { entry, turn: 0, filedAt: entry.at }, MOST_KNOWN);
  }
  return (memory.get(file.path)?.entry ?? null) as CacheEntry<T> | null;
}

/** Puts a change into memory at once and then makes the file agree with it. */
async function keep({ key, path }: CacheFile, entry: CacheEntry | null, turn: number): Promise<void> {
  const before = memory.get(path);
  if (turn < (before?.turn ?? 0)) return;
  const now: Kept = { entry, turn, filedAt: before?.filedAt };
  keepLatest(memory, path, now, MOST_KNOWN);
  if (entry && entry.data === before?.entry?.data && isRecent(now.filedAt ?? 0, REFILE_MS)) return;
  now.filedAt = entry?.at;
  await nextOnDisk(async () => {
    const newest = (memory.get(path) ?? now).entry;
    try {
      await makeFolder();
      if (newest) await files.write(path, await inParts(longJson(newest)));
      else await files.remove(path);
    } catch (error) {
      if (newest) console.warn('[offlineCache] write failed', key, error);
      const kept = memory.get(path);
      if (kept) kept.filedAt = undefined;
    }
  });
}

export const getCached = <T>(key: string): Promise<CacheEntry<T> | null> => copyIn<T>(fileOf(key));

export const setCached = (key: string, data: unknown): Promise<void> =>
  keep(fileOf(key), { at: clock.now(), data }, ++turns);

/** Changes a stored copy, which keeps its age. Without one there is nothing to change. */
export async function patchCached<T>(key: string, change: (data: T) => T): Promise<void> {
  const file = fileOf(key);
  await copyIn(file);
  // Read and written in one go, so that no other change comes between.
  const copy = memory.get(file.path)?.entry as CacheEntry<T> | null | undefined;
  if (copy) await keep(file, { at: copy.at, data: change(copy.data) }, ++turns);
}

export const removeCached = (key: string): Promise<void> => keep(fileOf(key), null, ++turns);

/** Gives up copies that cannot be shown, by their files: the back office has what they were made from. */
export async function setAside(paths: Iterable<string>): Promise<void> {
  await Promise.all([...paths].map((path) => keep({ key: path, path }, null, ++turns)));
}

async function fetchInto<T>(file: CacheFile, fetcher: Fetcher<T>): Promise<T> {
  const turn = ++turns;
  const fresh = await fetcher();
  // What says the same stays the same object: it is neither drawn nor stored anew.
  const data = keepSame(memory.get(file.path)?.entry?.data, fresh);
  void keep(file, { at: clock.now(), data }, turn);
  return data;
}

/** Asks the back office whatever copy there is; the copy stays until an answer takes its place. */
export const freshFetch = <T>(key: string, fetcher: Fetcher<T>): Promise<T> =>
  fetchInto(fileOf(key), fetcher);

const asCopy = <T>({ data, at }: CacheEntry<T>): CachedResult<T> => ({ data, fromCache: true, at });

/** Network first: the copy answers when there is no connection, never in place of a refusal. */
export async function cachedFetch<T>(key: string, fetcher: Fetcher<T>): Promise<CachedResult<T>> {
  const file = fileOf(key);
  if (!netStatus.isOnline()) {
    const copy = await copyIn<T>(file);
    if (copy) {
      fetchInto(file, fetcher).catch(() => {});
      return asCopy(copy);
    }
  }
  try {
    return { data: await fetchInto(file, fetcher), fromCache: false, at: clock.now() };
  } catch (error) {
    const copy = isNetworkError(error) ? await copyIn<T>(file) : null;
    if (!copy) throw error;
    netStatus.markOffline();
    return asCopy(copy);
  }
}

/** Reads for a page through its copy, which will not do for somebody who wants to know how things are now. */
export const pageFetch = async <T>(
  key: string,
  fetcher: Fetcher<T>,
  isAskedFor = false,
): Promise<CachedResult<T>> =>
  isAskedFor
    ? { data: await freshFetch(key, fetcher), fromCache: false, at: clock.now() }
    : cachedFetch(key, fetcher);

/**
 * Reads through a copy that stays as the back office sent it, and gives way only to what `read` can make something of.
 */
export async function readCached<Raw, T>(
  key: string,
  fetcher: Fetcher<Raw>,
  read: (answer: Raw) => T | Promise<T>,
  isAskedFor?: boolean,
): Promise<T> {
  let fresh: { answer: Raw; content: T } | undefined;
  const ask = async (): Promise<Raw> => {
    const answer = await fetcher();
    fresh = { answer, content: await read(answer) };
    return answer;
  };
  const { data } = await pageFetch(key, ask, isAskedFor);
  return fresh?.answer === data ? fresh.content : read(data);
}

/** Copy first: it answers at once, and `onFresh` hears what the back office says then. */
export async function cacheFirst<T>(
  key: string,
  fetcher: Fetcher<T>,
  onFresh?: (data: T) => void,
): Promise<CachedResult<T>> {
  const file = fileOf(key);
  const copy = await copyIn<T>(file);
  const fresh = fetchInto(file, fetcher);
  if (!copy) return { data: await fresh, fromCache: false, at: clock.now() };
  fresh.then(onFresh, (error: unknown) => {
    if (isNetworkError(error)) netStatus.markOffline();
  });
  return asCopy(copy);
}
