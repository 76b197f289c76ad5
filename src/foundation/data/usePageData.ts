import { use, useEffect, useEffectEvent, useRef, useState } from 'react';
import { UsedCacheFilesContext } from './usedCacheFiles';
import { useLatestOnlyGuard } from './latestOnlyGuard';
import { trackCacheFiles } from '../offline/cache';
import { callOnReconnect } from '../offline/callOnReconnect';
import { describeError, isRefusal, NoAnswerError } from '../requests/failures';
import { netStatus } from '../requests/netStatus';
import { retryUntilAnswered } from '../requests/retryUntilAnswered';
import { createEmitter } from '../turns/createEmitter';
import { callWhenStale } from './callWhenStale';
import { runWhileInForeground } from './runWhileInForeground';

/** Emitted when the user follows a notification or link. The page to which it leads may be open, without what is new. */
export const onNewsFollowed = createEmitter();

type PageDataOptions<T, Params> = {
  active: boolean;
  /** Parameters for `read`, for example a date range. When they change, the data is read again. */
  params?: Params;
  /** `forceRefresh` is true when the user has asked for fresh data, for which a cached copy is not enough. */
  read: (params: Params, forceRefresh: boolean) => Promise<T>;
  /** Error text for a failure that brings none of its own. */
  fallbackError: string;
  /**
   * Whether a read that got no answer is repeated when the connection is back. False for data that changes only when
   * the user asks.
   */
  retriesOnReconnect?: boolean;
};

/** A read that got no answer, to be repeated when the connection is back. */
type UnansweredRead = {
  forceRefresh: boolean;
  /** It was started to replace stale data, not by the user. */
  isAutomatic: boolean;
  /** Whether no other read was started since. */
  isNewest: () => boolean;
};

/** How a read ended. `problem` is its error text, empty after a success. */
type ReadResult<Params> = {
  params: Params;
  problem: string;
  isForbidden: boolean;
  unanswered?: UnansweredRead;
};

/**
 * Loads the data of a page: when the page comes to the front, when the parameters change, when the user refreshes or
 * follows a notification, when the data has become stale, and when the connection is back after a read that got no answer. Only the latest read
 * counts. After a failed one the old data stays on the screen, together with the error.
 */
export function usePageData<T, Params = undefined>({
  active,
  params = undefined as Params,
  read,
  fallbackError,
  retriesOnReconnect = true,
}: PageDataOptions<T, Params>) {
  const [shown, setShown] = useState<{ params: Params; data: T } | null>(null);
  /** How the last read ended. */
  const [lastResult, setLastResult] = useState<ReadResult<Params> | null>(null);
  const [refreshing, setRefreshing] = useState(false);
  const readings = useLatestOnlyGuard();
  const usedCacheFiles = use(UsedCacheFilesContext);
  /** Refs, because `reload` may be called by a function that was created before the parameters changed. */
  const requestedParams = useRef(params);
  const shownParams = useRef(params);

  /** Resolves with the error, or with null if the read succeeded. */
  function load(
    requested: Params,
    { forceRefresh = false, isAutomatic = false }: Partial<UnansweredRead> = {},
  ): Promise<unknown> {
    requestedParams.current = requested;
    const isNewest = readings.startRequest();
    const settle = (problem: string, isUnanswered: boolean, isForbidden = false): void => {
      const unanswered = { forceRefresh, isAutomatic, isNewest };
      setLastResult((before) => ({
        params: requested,
        // A phone that was just woken up may still be connecting. The user has asked for nothing yet, so show no new
        // error.
        problem: isAutomatic && isUnanswered ? (before?.problem ?? '') : problem,
        isForbidden,
        unanswered: isUnanswered ? unanswered : undefined,
      }));
      setRefreshing(false);
    };
    return trackCacheFiles(usedCacheFiles, () => read(requested, forceRefresh)).then(
      (data) => {
        if (!isNewest()) return null;
        shownParams.current = requested;
        setShown({ params: requested, data });
        // Without a connection the data came from the cache, so this read still has to be repeated.
        settle('', !netStatus.isOnline());
        return null;
      },
      (failure: unknown) => {
        const isForbidden = isRefusal(failure) && failure.status === 403;
        if (isNewest())
          settle(
            describeError(failure, fallbackError || undefined),
            failure instanceof NoAnswerError,
            isForbidden,
          );
        return failure;
      },
    );
  }
  const loadCurrent = useEffectEvent(load);
  useEffect(() => {
    if (active) void loadCurrent(params);
  }, [active, params]);
  useEffect(() => {
    if (!active) return undefined;
    const readAgain = (): void => void loadCurrent(params, { isAutomatic: true });
    const ends = [callWhenStale(readAgain), onNewsFollowed.add(readAgain)];
    return () => ends.forEach((end) => end());
  }, [active, params]);

  /** The last result, unless it belongs to earlier parameters. */
  const result = lastResult && lastResult.params === params ? lastResult : null;
  const unanswered =
    active && (retriesOnReconnect || result?.unanswered?.isAutomatic) ? result?.unanswered : undefined;
  /** Data and error stay on the screen until the repeated read has ended. */
  const repeatRead = useEffectEvent((before: UnansweredRead) => {
    if (before.isNewest()) void load(params, before);
  });
  useEffect(
    () => unanswered && runWhileInForeground(() => callOnReconnect(() => repeatRead(unanswered))),
    [unanswered],
  );

  async function reload(): Promise<void> {
    setLastResult(null);
    await load(requestedParams.current, { forceRefresh: true });
  }

  async function reloadOrThrow(): Promise<void> {
    const failure = await load(requestedParams.current, { forceRefresh: true });
    if (failure) throw failure;
  }

  function refresh(): void {
    setRefreshing(true);
    void reload();
  }

  const error = result?.problem ?? '';
  const retry = result?.isForbidden ? undefined : reload;

  return {
    data: shown?.data,
    /** The data still belongs to earlier parameters. */
    isPreviousData: !!shown && shown.params !== params,
    /** Error text of the last read with these parameters; empty if it succeeded. */
    error,
    refreshing,
    reload,
    /** Reads again after an error. Undefined if the user has no permission, as another try would not help. */
    retry,
    /**
     * Reads after a change, and retries for some seconds if there is no answer. Wait for it before unlocking the
     * changed row, as the page still shows its old state until then.
     */
    reloadUntilAnswered: (): Promise<void> => retryUntilAnswered(reloadOrThrow).catch(() => {}),
    /** Reads again with the refresh spinner, after a pull on the page. */
    refresh,
    /** The error, the spinner and the functions above, as props for a `PageList`. */
    listProps: { problem: error, refreshing, onRefresh: refresh, onRetry: retry },
    /**
     * Changes the shown data at once. A read that is still running may return the data from before the change, and is
     * ignored.
     */
    change(update: (data: T) => T): void {
      const isNewest = readings.startRequest();
      setRefreshing(false);
      setShown((previous) => previous && { ...previous, data: update(previous.data) });
      // The ignored read was for new parameters, whose data the page still has to get.
      if (requestedParams.current !== shownParams.current) void load(requestedParams.current);
      // A read that got no answer is still to be repeated when the connection is back.
      else
        setLastResult((before) =>
          before?.unanswered ? { ...before, unanswered: { ...before.unanswered, isNewest } } : before,
        );
    },
  };
}
