import { useState } from 'react';
import { showInAppToast } from '../foundation/alerts/alertStore';
import { describeError, isRefusal } from '../foundation/requests/failures';
import { runUnlessLocked } from '../foundation/turns/useNamedLock';
import { haptics } from '../platform/haptics';
import { onAdsChanged } from './adsChanges';
import { changeAndVerify } from '../foundation/requests/changeAndVerify';

type AdChange = {
  /** Lock name of the control, which is disabled until the page shows the result. */
  name: string;
  change: () => Promise<unknown>;
  /** Checks whether the change was made, if no proper answer came. */
  hasHappened: () => Promise<boolean>;
  /** The message after a success. */
  done: string;
  /** The message after a failure that gives no reason. */
  otherwise: string;
  /** Updates the page at once, because the platforms can take long to send new figures. */
  shows?: () => void;
  /** Called when the page shows the result, for example to close the form. */
  after?: () => void;
};

/**
 * Shown if no answer came. The control stays disabled until it is known whether the change was made, because
 * it may already cost money.
 */
export const NO_ANSWER_TEXT = 'Jawab nahi aaya. Dekh rahe hain ki hua ya nahi…';

/** Runs changes to the ads, and reloads the page after each. `problem` says why the last one failed. */
export function useAdChanges(catchUp: () => Promise<void>) {
  const [problem, setProblem] = useState('');
  return {
    problem,
    setProblem,
    start: ({ name, change, hasHappened, done, otherwise, shows, after }: AdChange): Promise<void> =>
      runUnlessLocked(name, async () => {
        setProblem('');
        onAdsChanged.emit();
        try {
          await changeAndVerify(change, hasHappened, () => setProblem(NO_ANSWER_TEXT));
          setProblem('');
          haptics.success();
          showInAppToast('success', done);
        } catch (error) {
          haptics.error();
          setProblem(describeError(error, otherwise));
          // After a refusal there is nothing to wait for. But reload, because it may have been refused for
          // being done already.
          return isRefusal(error) ? void catchUp() : catchUp();
        }
        shows?.();
        if (shows) void catchUp();
        else await catchUp();
        after?.();
      }),
  };
}
