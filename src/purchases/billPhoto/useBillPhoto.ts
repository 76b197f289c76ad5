import { showErrorAlert } from '../../foundation/alerts/alertStore';
import { useEffect, useEffectEvent, useState } from 'react';
import { useLatestOnlyGuard } from '../../foundation/data/latestOnlyGuard';
import { describeError } from '../../foundation/requests/failures';
import type { PickedFile } from '../../platform/photos';
import { askBillPhoto, purchaseBillPhotos } from './askBillPhoto';
import { type BillPhotoUpload, startBillPhotoUpload, uploadedBillPhotoUrl } from './billPhotoUpload';

const QUESTION = {
  title: 'Bill Photo',
  message: 'Attach the supplier bill',
  purpose: 'to attach the bill',
  quality: 0.6,
};

const tellNotUploaded = (error: unknown): void =>
  showErrorAlert('Photo not uploaded', describeError(error, 'Try again when the internet is better.'));

/** Attaches a photo to the bill that is being entered, and uploads it. */
export function useBillPhoto(
  /** The photo that is being uploaded, whether it was attached here or scanned. */
  photo: BillPhotoUpload | null,
  onEnter: (part: { photo: BillPhotoUpload | null; photoUrl?: string }) => void,
  /**
   * `isStored` tells whether the phone has stored the bill. If not, a photo that is delivered after a restart is
   * scanned as a new bill.
   */
  { token, isStored }: { token: string; isStored: boolean },
) {
  /** The photo whose upload has failed. It stays with the bill, and saving the bill uploads it again. */
  const [failed, setFailed] = useState<BillPhotoUpload | null>(null);
  const picks = useLatestOnlyGuard();

  const enter = useEffectEvent(onEnter);
  useEffect(() => {
    if (!photo) return;
    // Report nothing for a bill that was left meanwhile.
    let isWanted = true;
    uploadedBillPhotoUrl(photo).then(
      (photoUrl) => isWanted && enter({ photoUrl, photo: null }),
      (error: unknown) => {
        if (!isWanted) return;
        setFailed(photo);
        tellNotUploaded(error);
      },
    );
    return () => {
      isWanted = false;
    };
  }, [photo]);

  const enterLate = useEffectEvent((file: PickedFile) => onEnter({ photo: startBillPhotoUpload(file) }));
  useEffect(() => purchaseBillPhotos(token).onRecovered((file) => enterLate(file)), [token]);

  async function attach(pick: () => Promise<PickedFile | undefined>): Promise<void> {
    const isWanted = picks.startRequest();
    const put = (file: PickedFile | undefined): void => {
      if (file && isWanted()) onEnter({ photo: startBillPhotoUpload(file) });
    };
    try {
      put(await pick());
    } catch (error) {
      if (isWanted()) tellNotUploaded(error);
    }
  }

  return {
    running: !!photo && photo !== failed,
    ask: (): void => askBillPhoto({ ...QUESTION, token: isStored ? token : '' }, (pick) => void attach(pick)),
  };
}
