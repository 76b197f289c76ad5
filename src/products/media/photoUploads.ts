import { create } from 'zustand';
import { showInAppToast } from '../../foundation/alerts/alertStore';
import { inTurn } from '../../foundation/turns/inTurn';
import { reasonOf } from '../../foundation/requests/failures';
import type { PickedFile } from '../../platform/photos';
import { uploadMedia, uploadMultipleMedia } from '../mediaClient';
import { clock } from '../../platform/clock';

type Uploads = {
  /** The photo on its way, and of how many. */
  progress: { nth: number; count: number } | null;
  /** Goes up with each run that brought photos into the library. */
  finished: number;
  /** How many the last run brought, for as long as it is news. */
  uploaded: number;
};

/** Uploads go on when their page is left, and are seen by whoever opens it again. */
export const usePhotoUploads = create<Uploads>(() => ({ progress: null, finished: 0, uploaded: 0 }));

const NEWS_MS = 4000;
const next = inTurn();
let hiding: ReturnType<typeof setTimeout> | undefined;

const show = (nth: number, count: number): void => usePhotoUploads.setState({ progress: { nth, count } });

function finish(uploaded: number): void {
  clearTimeout(hiding);
  usePhotoUploads.setState(({ finished }) => ({ progress: null, finished: finished + 1, uploaded }));
  hiding = setTimeout(() => usePhotoUploads.setState({ uploaded: 0 }), NEWS_MS);
}

export const photosText = (count: number): string => `${count} photo${count === 1 ? '' : 's'}`;

/** Brings chosen photos into the library, behind those that are still on their way. */
export const uploadChosen = (files: PickedFile[]): Promise<void> =>
  next(async () => {
    usePhotoUploads.setState({ uploaded: 0 });
    const accepted = (await uploadMultipleMedia(files, show)).length;
    const failed = files.length - accepted;
    if (!accepted) {
      usePhotoUploads.setState({ progress: null });
      return showInAppToast('error', 'Failed to upload selected photos.');
    }
    finish(accepted);
    if (failed) showInAppToast('info', `Uploaded ${photosText(accepted)}, ${failed} failed.`);
    else showInAppToast('success', `Uploaded ${photosText(accepted)}!`);
  });

export const uploadTaken = ({ uri, name, type }: PickedFile): Promise<void> =>
  next(async () => {
    usePhotoUploads.setState({ uploaded: 0 });
    show(1, 1);
    try {
      await uploadMedia(uri, name || `camera_${clock.now()}.jpg`, type || 'image/jpeg');
      finish(1);
      showInAppToast('success', 'Camera photo uploaded successfully!');
    } catch (error) {
      usePhotoUploads.setState({ progress: null });
      showInAppToast('error', reasonOf(error, 'Failed to upload camera photo.'));
    }
  });
