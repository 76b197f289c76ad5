import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useNewestWins } from './newestWins';
import { reasonOf } from './requests/failures';
import { untilAnswered } from './requests/untilAnswered';

type Reading<T, What> = {
  active: boolean;
  /** Which of several the page shows, such as a span of time. */
  what?: What;
  /** Somebody may have asked for it, in whose eyes no copy of the phone's will do. */
  read: (what: What, isAskedFor: boolean) => Promise<T>;
  /** What to say of a failure without words. */
  otherwise: string;
};

/**
 * What a page shows. It is read whenever the page comes to the front or shows something else, and when
 * somebody asks for it. The newest reading wins; a failed one leaves what is shown and is told.
 */
export function usePageData<T, What = undefined>({
  active,
  what = undefined as What,
  read,
  otherwise,
}: Reading<T, What>) {
  const [shown, setShown] = useState<{ what: What; data: T } | null>(null);
  const [failed, setFailed] = useState<{ what: What; problem: string } | null>(null);
  const [refreshing, setRefreshing] = useState(false);
  const readings = useNewestWins();
  /** Whoever asks for a reading after some work wants what the page shows by then. */
  const wantedLast = useRef(what);
  const shownLast = useRef(what);

  /** Answers why it could not be read; null when it was. */
  function load(wanted: What, isAskedFor = false): Promise<unknown> {
    wantedLast.current = wanted;
    const isNewest = readings.ask();
    const finish = (problem: string): void => {
      setFailed({ what: wanted, problem });
      setRefreshing(false);
    };
    return read(wanted, isAskedFor).then(
      (data) => {
        if (!isNewest()) return null;
        shownLast.current = wanted;
        setShown({ what: wanted, data });
        finish('');
        return null;
      },
      (failure: unknown) => {
        if (isNewest()) finish(reasonOf(failure, otherwise || undefined));
        return failure;
      },
    );
  }
  const loadShown = useEffectEvent(load);
  useEffect(() => {
    if (active) void loadShown(what);
  }, [active, what]);

  async function reload(): Promise<void> {
    setFailed(null);
    await load(wantedLast.current, true);
  }

  async function look(): Promise<void> {
    const failure = await load(wantedLast.current, true);
    if (failure) throw failure;
  }

  return {
    data: shown?.data,
    /** The data is still what the page showed before. */
    isFormer: !!shown && shown.what !== what,
    /** Why what the page shows could not be read; something else that could not be is nothing to it. */
    error: failed && failed.what === what ? failed.problem : '',
    refreshing,
    reload,
    /** Reads until there is an answer: what was changed rests so long, as the page shows it as it was before. */
    catchUp: (): Promise<void> => untilAnswered(look).catch(() => {}),
    /** Reads for somebody who pulled the page down. */
    refresh(): void {
      setRefreshing(true);
      void reload();
    },
    /** Changes what is shown. A reading that is still under way may not know of it, so its answer is dropped. */
    change(alter: (data: T) => T): void {
      readings.drop();
      setRefreshing(false);
      setShown((present) => present && { ...present, data: alter(present.data) });
      // The page has been turned to something else meanwhile, which still has to come.
      if (wantedLast.current !== shownLast.current) void load(wantedLast.current);
    },
  };
}
