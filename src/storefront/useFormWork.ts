import { useState } from 'react';
import type { ToastType } from '../foundation/alerts/alertStore';
import { isRefusal, reasonOf } from '../foundation/requests/failures';
import { useOneAtATime } from '../foundation/turns/useOneAtATime';

type Form = {
  showToast: (type: ToastType, message: string) => void;
  onClose: () => void;
  /** The web store is no longer what the page shows, or may be another: not every answer arrives. */
  onChanged: () => unknown;
};

/**
 * What a form sends to the web store, one request at a time, also when the form was closed and opened again.
 * Done, it closes; what failed can be tried again with everything that was typed.
 */
export function useFormWork<Doing extends string>(name: string, { showToast, onClose, onChanged }: Form) {
  const [doing, setDoing] = useState<Doing | null>(null);
  const { running, start } = useOneAtATime(`website: ${name}`);
  return {
    running,
    /** What each of the form's buttons takes of it. */
    button: (what: Doing) => ({ busy: doing === what, disabled: running }),
    work: (what: Doing, request: () => Promise<unknown>, done: string, otherwise: string): Promise<void> =>
      start(async () => {
        setDoing(what);
        try {
          await request();
          if (done) showToast('success', done);
          onClose();
          onChanged();
        } catch (error) {
          showToast('error', reasonOf(error, otherwise));
          if (!isRefusal(error)) onChanged();
        }
        setDoing(null);
      }),
  };
}
