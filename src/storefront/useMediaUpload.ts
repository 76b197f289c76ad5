import { useState } from 'react';
import type { ToastType } from '../foundation/alerts/alertStore';
import { useLatestOnlyGuard } from '../foundation/data/latestOnlyGuard';
import { describeError } from '../foundation/requests/failures';
import { type MediaKind, pickAndUpload } from './pickAndUpload';

/** Uploads photos and videos for a form. Once the form is closed, results and errors are ignored. */
export function useMediaUpload(showToast: (type: ToastType, message: string) => void) {
  const [uploading, setUploading] = useState<MediaKind | null>(null);
  const uploads = useLatestOnlyGuard();
  return {
    /** What is being uploaded; null if nothing is. */
    uploading,
    async upload(kind: MediaKind, onUploaded: (address: string) => void): Promise<void> {
      const isWanted = uploads.startRequest();
      setUploading(kind);
      await pickAndUpload(kind)
        .then((address) => {
          if (address && isWanted()) onUploaded(address);
        })
        .catch((error: unknown) => {
          if (isWanted()) showToast('error', describeError(error, 'Upload failed. Try again.'));
        });
      if (isWanted()) setUploading(null);
    },
  };
}
