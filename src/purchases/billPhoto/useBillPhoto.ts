import { useState } from 'react';
import { showInAppAlert } from '../../foundation/alerts/alertStore';
import { useNewestWins } from '../../foundation/newestWins';
import { NoAnswerError, reasonOf } from '../../foundation/requests/failures';
import type { PickedFile } from '../../platform/photos';
import { uploadBillPhoto } from '../purchasesClient';
import { askBillPhoto } from './askBillPhoto';

const QUESTION = {
  title: 'Bill Photo',
  message: 'Attach the supplier bill',
  purpose: 'to attach the bill',
  quality: 0.6,
};
/** A dead line tells nobody. */
const PATIENCE_MS = 120_000;
/** A bill that is ready to be saved waits no longer for its picture. */
const SAVE_WAITS_MS = 20_000;

const after = (ms: number): Promise<undefined> =>
  new Promise((resolve) => setTimeout(() => resolve(undefined), ms));

async function upload(file: PickedFile): Promise<string> {
  const url = await Promise.race([uploadBillPhoto(file), after(PATIENCE_MS)]);
  if (!url) throw new NoAnswerError();
  return url;
}

/** The picture of a bill that is being entered: where it comes from and how it gets to the back office. */
export function useBillPhoto(onUploaded: (url: string) => void) {
  const [running, setRunning] = useState<Promise<string | undefined> | null>(null);
  const uploads = useNewestWins();

  async function attach(pick: () => Promise<PickedFile | undefined>): Promise<void> {
    // Of a bill that was left meanwhile nothing is told.
    const isWanted = uploads.ask();
    try {
      const file = await pick();
      if (!file || !isWanted()) return;
      const sending = upload(file);
      setRunning(sending.catch(() => undefined));
      const url = await sending;
      if (isWanted()) onUploaded(url);
    } catch (error) {
      if (isWanted())
        showInAppAlert('Photo not uploaded', reasonOf(error, 'Try again when the internet is better.'));
    }
    if (isWanted()) setRunning(null);
  }

  return {
    running: !!running,
    /** The address of a picture that is on its way, or nothing when that takes too long. */
    arriving: (): Promise<string | undefined> =>
      Promise.race([running, after(SAVE_WAITS_MS)]).then((url) => url ?? undefined),
    ask: (): void => askBillPhoto(QUESTION, (pick) => void attach(pick)),
  };
}

export type BillPhoto = ReturnType<typeof useBillPhoto>;
