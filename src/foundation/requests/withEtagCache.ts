import { setInLruMap } from '../data/setInLruMap';
import { syncClock } from './syncClock';
import type { RequestOptions } from './transport';

type CachedAnswer = { etag: string; answer: unknown };

/** Enough for the requests that a few open pages repeat. */
const MAX_ENTRIES = 24;

/** The last responses that had an ETag, by request and user. The most recent entry comes last. */
const cache = new Map<string, CachedAnswer>();

/**
 * Makes a request conditional (If-None-Match) if its last response had an ETag. For a 304 the returned `read` gives the
 * cached answer again. It is the same object each time, so callers must not change it.
 */
export function withEtagCache<T>(
  url: string,
  init: RequestOptions,
  read: (response: Response) => Promise<T>,
): { init: RequestOptions; read: (response: Response) => Promise<T> } {
  const headers = init.headers as Record<string, string>;
  const key = JSON.stringify([url, headers.Authorization, init.body]);
  const cached = cache.get(key);
  return {
    init: cached ? { ...init, headers: { ...headers, 'If-None-Match': cached.etag } } : init,
    async read(response) {
      const isUnchanged = response.status === 304 && cached;
      if (isUnchanged) syncClock(response.headers.get('date'));
      // Forget the ETag before reading, so that a failure is followed by a full request.
      cache.delete(key);
      // Some servers answer 412 to every ETag, so ask again without it.
      if (cached && response.status === 412) return read(await fetch(url, init));
      const answer = isUnchanged ? (cached.answer as T) : await read(response);
      const etag = isUnchanged ? cached.etag : response.headers.get('etag');
      if (etag) setInLruMap(cache, key, { etag, answer }, MAX_ENTRIES);
      return answer;
    },
  };
}
