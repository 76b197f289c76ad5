import { use, useEffect, useEffectEvent, useRef, useState } from 'react';
import { CopiesRead } from './copiesRead';
import { useNewestWins } from './newestWins';
import { notingCopies } from '../offline/cache';
import { onceBack } from '../offline/onceBack';
import { isRefusal, NoAnswerError, reasonOf } from '../requests/failures';
import { netStatus } from '../requests/netStatus';
import { untilAnswered } from '../requests/untilAnswered';
import { whenOutdated } from './whenOutdated';
import { whileInFront } from './whileInFront';

type Reading<T, What> = {
  active: boolean;
  /** Which of several the page shows, such as a span of time. */
  what?: What;
  /** Somebody may have asked for it, in whose eyes no copy of the phone's will do. */
  read: (what: What, isAskedFor: boolean) => Promise<T>;
  /** What to say of a failure without words. */
  otherwise: string;
  /** Whether it is read again by itself when the line is back. Not what only somebody's asking is to change. */
  followsLine?: boolean;
};

/** A reading that nobody answered, to be repeated when the line is back. */
type Unanswered = {
  isAskedFor: boolean;
  /** Nobody waits for it. */
  isRenewal: boolean;
  /** Nothing was read since. */
  isNewest: () => boolean;
};

/** How a reading ended. */
type Ending<What> = { what: What; problem: string; isForbidden: boolean; unanswered?: Unanswered };

/**
 * What a page shows. It is read whenever the page comes to the front or shows something else, when somebody
 * asks for it, when it has grown old, and once more when the line is back after nobody had answered. The newest
 * reading wins; a failed one leaves what is shown and is told.
 */
export function usePageData<T, What = undefined>({
  active,
  what = undefined as What,
  read,
  otherwise,
  followsLine = true,
}: Reading<T, What>) {
  const [shown, setShown] = useState<{ what: What; data: T } | null>(null);
  /** How the last reading ended. */
  const [last, setLast] = useState<Ending<What> | null>(null);
  const [refreshing, setRefreshing] = useState(false);
  const readings = useNewestWins();
  const copies = use(CopiesRead);
  /** Whoever asks for a reading after some work wants what the page shows by then. */
  const wantedLast = useRef(what);
  const shownLast = useRef(what);

  /** Answers why it could not be read; null when it was. */
  function load(
    wanted: What,
    { isAskedFor = false, isRenewal = false }: Partial<Unanswered> = {},
  ): Promise<unknown> {
    wantedLast.current = wanted;
    const isNewest = readings.ask();
    const finish = (problem: string, isUnanswered: boolean, isForbidden = false): void => {
      const unanswered = { isAskedFor, isRenewal, isNewest };
      setLast((before) => ({
        what: wanted,
        // A phone that has just been picked up may still look for its line: nobody has asked for anything yet.
        problem: isRenewal && isUnanswered ? (before?.problem ?? '') : problem,
        isForbidden,
        unanswered: isUnanswered ? unanswered : undefined,
      }));
      setRefreshing(false);
    };
    return notingCopies(copies, () => read(wanted, isAskedFor)).then(
      (data) => {
        if (!isNewest()) return null;
        shownLast.current = wanted;
        setShown({ what: wanted, data });
        // Without a line it was the phone's copy that answered.
        finish('', !netStatus.isOnline());
        return null;
      },
      (failure: unknown) => {
        const isForbidden = isRefusal(failure) && failure.status === 403;
        if (isNewest())
          finish(reasonOf(failure, otherwise || undefined), failure instanceof NoAnswerError, isForbidden);
        return failure;
      },
    );
  }
  const loadShown = useEffectEvent(load);
  useEffect(() => {
    if (active) void loadShown(what);
  }, [active, what]);
  useEffect(
    () => (active ? whenOutdated(() => void loadShown(what, { isRenewal: true })) : undefined),
    [active, what],
  );

  /** How it ended for what the page shows; something else that could not be read is nothing to it. */
  const outcome = last && last.what === what ? last : null;
  const unanswered =
    active && (followsLine || outcome?.unanswered?.isRenewal) ? outcome?.unanswered : undefined;
  /** What is shown stays until there is an answer, be it only the reason why there is nothing. */
  const repeat = useEffectEvent((before: Unanswered) => {
    if (before.isNewest()) void load(what, before);
  });
  useEffect(() => unanswered && whileInFront(() => onceBack(() => repeat(unanswered))), [unanswered]);

  async function reload(): Promise<void> {
    setLast(null);
    await load(wantedLast.current, { isAskedFor: true });
  }

  async function look(): Promise<void> {
    const failure = await load(wantedLast.current, { isAskedFor: true });
    if (failure) throw failure;
  }

  function refresh(): void {
    setRefreshing(true);
    void reload();
  }

  const error = outcome?.problem ?? '';
  const retry = outcome?.isForbidden ? undefined : reload;

  return {
    data: shown?.data,
    /** The data is still what the page showed before. */
    isFormer: !!shown && shown.what !== what,
    /** Why what the page shows could not be read. */
    error,
    refreshing,
    reload,
    /** Reloads what could not be read; none for whoever may not see it, whom no other try would help. */
    retry,
    /** Reads for a while until there is an answer: what was changed rests so long, as the page shows it as it was. */
    catchUp: (): Promise<void> => untilAnswered(look).catch(() => {}),
    /** Reads for somebody who pulled the page down. */
    refresh,
    /** All of that for a `PageList`. */
    asList: { problem: error, refreshing, onRefresh: refresh, onRetry: retry },
    /** Changes what is shown. A reading that is still under way may not know of it, so its answer is dropped. */
    change(alter: (data: T) => T): void {
      const isNewest = readings.ask();
      setRefreshing(false);
      setShown((present) => present && { ...present, data: alter(present.data) });
      // The page has been turned to something else meanwhile, which still has to come.
      if (wantedLast.current !== shownLast.current) void load(wantedLast.current);
      // A reading that nobody has answered still counts: it is repeated once the line is back.
      else
        setLast((before) =>
          before?.unanswered ? { ...before, unanswered: { ...before.unanswered, isNewest } } : before,
        );
    },
  };
}
