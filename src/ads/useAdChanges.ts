import { useState } from 'react';
import { showInAppToast } from '../foundation/alerts/alertStore';
import { describeError, isRefusal } from '../foundation/requests/failures';
import { runUnlessLocked } from '../foundation/turns/useNamedLock';
import { haptics } from '../platform/haptics';
import { onAdsChanged } from './adsChanges';
import { changeAndVerify } from '../foundation/requests/changeAndVerify';

type AdChange = {
  /** Lock name of the control, which is disabled until the page shows the result. */
  lockName: string;
  change: () => Promise<unknown>;
  /** Checks whether the change was made, if no proper answer came. */
  hasHappened: () => Promise<boolean>;
  /** The message after a success. */
  done: string;
  /** The message after a failure that gives no reason. */
  fallbackMessage: string;
  /** Updates the page at once, because the platforms can take long to send new figures. */
  updatePage?: () => void;
  /** Called when the page shows the result, for example to close the form. */
  after?: () => void;
};

/**
 * Shown if no answer came. The control stays disabled until it is known whether the change was made, because
 * it may already cost money.
 */
export const NO_ANSWER_TEXT = 'Jawab nahi aaya. Dekh rahe hain ki hua ya nahi…';

/** Runs changes to the ads, and reloads the page after each. `problem` says why the last one failed. */
export function useAdChanges(reloadUntilAnswered: () => Promise<void>) {
  const [problem, setProblem] = useState('');
  return {
    problem,
    setProblem,
    start: ({
      lockName,
      change,
      hasHappened,
      done,
      fallbackMessage,
      updatePage,
      after,
    }: AdChange): Promise<void> =>
      runUnlessLocked(lockName, async () => {
        setProblem('');
        const changing = changeAndVerify(change, hasHappened, () => setProblem(NO_ANSWER_TEXT));
        onAdsChanged.emit(changing);
        try {
          await changing;
          setProblem('');
          haptics.success();
          showInAppToast('success', done);
        } catch (error) {
          haptics.error();
          setProblem(describeError(error, fallbackMessage));
          // After a refusal, enable the control without waiting for the reload. The page still has to reload,
          // because the change may have been refused for having been made already.
          return isRefusal(error) ? void reloadUntilAnswered() : reloadUntilAnswered();
        }
        updatePage?.();
        if (updatePage) void reloadUntilAnswered();
        else await reloadUntilAnswered();
        after?.();
      }),
  };
}
