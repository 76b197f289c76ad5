import { useState } from 'react';
import { showInAppToast } from '../foundation/alerts/alertStore';
import { isRefusal, reasonOf } from '../foundation/requests/failures';
import { oneAtATime } from '../foundation/turns/useOneAtATime';
import { haptics } from '../platform/haptics';
import { onAdsChanged } from './adNews';
import { carriedOut } from '../foundation/requests/carriedOut';

type Work = {
  /** Names the control, which rests until the page shows what has come of it. */
  name: string;
  change: () => Promise<unknown>;
  /** Looks whether it was done, where no proper answer came. */
  hasHappened: () => Promise<boolean>;
  /** What to say when it is done. */
  done: string;
  /** Where a failure gives no reason. */
  otherwise: string;
  /** Shows on the page what was done: the figures of the platforms may take long, and nobody waits for them. */
  shows?: () => void;
  /** Clears away what was entered for it, once the page shows what has come of it. */
  after?: () => void;
};

/** It may cost money already, so nobody can ask for it again before that is known. */
export const SILENCE = 'Jawab nahi aaya. Dekh rahe hain ki hua ya nahi…';

/** Changes of the ads that somebody asks for on a page. `problem` says why the last one failed. */
export function useAdWork(catchUp: () => Promise<void>) {
  const [problem, setProblem] = useState('');
  return {
    problem,
    setProblem,
    start: ({ name, change, hasHappened, done, otherwise, shows, after }: Work): Promise<void> =>
      oneAtATime(name, async () => {
        setProblem('');
        onAdsChanged.tell();
        try {
          await carriedOut(change, hasHappened, () => setProblem(SILENCE));
          setProblem('');
          haptics.success();
          showInAppToast('success', done);
        } catch (error) {
          haptics.error();
          setProblem(reasonOf(error, otherwise));
          // Nothing to wait for, but it may be refused because it was done before.
          return isRefusal(error) ? void catchUp() : catchUp();
        }
        shows?.();
        if (shows) void catchUp();
        else await catchUp();
        after?.();
      }),
  };
}
