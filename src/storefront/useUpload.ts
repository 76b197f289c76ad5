import { useState } from 'react';
import type { ToastType } from '../foundation/alerts/alertStore';
import { useNewestWins } from '../foundation/data/newestWins';
import { reasonOf } from '../foundation/requests/failures';
import { type MediaKind, pickAndUpload } from './pickAndUpload';

/** Uploads files for one form. Once that is closed nobody wants them any more, nor hears how they fared. */
export function useUpload(showToast: (type: ToastType, message: string) => void) {
  const [uploading, setUploading] = useState<MediaKind | null>(null);
  const uploads = useNewestWins();
  return {
    /** What is on its way. */
    uploading,
    async upload(kind: MediaKind, onUploaded: (address: string) => void): Promise<void> {
      const isWanted = uploads.ask();
      setUploading(kind);
      await pickAndUpload(kind)
        .then((address) => {
          if (address && isWanted()) onUploaded(address);
        })
        .catch((error: unknown) => {
          if (isWanted()) showToast('error', reasonOf(error, 'Upload failed. Try again.'));
        });
      if (isWanted()) setUploading(null);
    },
  };
}
