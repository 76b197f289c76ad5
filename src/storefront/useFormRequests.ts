import { useState } from 'react';
import type { ToastType } from '../foundation/alerts/alertStore';
import { describeError, isRefusal } from '../foundation/requests/failures';
import { useNamedLock } from '../foundation/turns/useNamedLock';

type Form = {
  showToast: (type: ToastType, message: string) => void;
  onClose: () => void;
  /** Called after a request has changed the web store, and also when it is unclear whether it has. */
  onChanged: () => unknown;
};

/**
 * Sends a form's requests to the web store one at a time, even if the form is closed and opened again
 * meanwhile. After a success the form closes; after a failure it stays open with everything that was typed.
 */
export function useFormRequests<Doing extends string>(name: string, { showToast, onClose, onChanged }: Form) {
  const [doing, setDoing] = useState<Doing | null>(null);
  const { running, start } = useNamedLock(`website: ${name}`);
  return {
    running,
    /** Props for the button that sends this request. */
    button: (what: Doing) => ({ busy: doing === what, disabled: running }),
    /** Shows `done` after a success, and `fallbackMessage` after a failure for which no reason is known. */
    sendRequest: (
      what: Doing,
      request: () => Promise<unknown>,
      done: string,
      fallbackMessage: string,
    ): Promise<void> =>
      start(async () => {
        setDoing(what);
        try {
          await request();
          if (done) showToast('success', done);
          onClose();
          onChanged();
        } catch (error) {
          showToast('error', describeError(error, fallbackMessage));
          if (!isRefusal(error)) onChanged();
        }
        setDoing(null);
      }),
  };
}
