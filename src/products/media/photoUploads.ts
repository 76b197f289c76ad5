import { create } from 'zustand';
import { showInAppToast } from '../../foundation/alerts/alertStore';
import { createMutex } from '../../foundation/turns/createMutex';
import { describeError } from '../../foundation/requests/failures';
import { recoverablePhotos } from '../../foundation/storage/recoverablePhotos';
import type { PickedFile } from '../../platform/photos';
import { uploadMedia, uploadMultipleMedia } from '../mediaClient';
import { clock } from '../../platform/clock';

type Uploads = {
  /** The photo that is being uploaded, counted from 1, and the number of photos. */
  progress: { nth: number; count: number } | null;
  /** How many uploads have added photos so far. The page reloads the library whenever this number goes up. */
  finished: number;
  /** Number of photos in the last upload while its notice is shown, otherwise 0. */
  uploaded: number;
};

/** Kept outside the page, because uploads go on when the page is closed. */
export const usePhotoUploads = create<Uploads>(() => ({ progress: null, finished: 0, uploaded: 0 }));

const NOTICE_MS = 4000;
const afterEarlierUploads = createMutex();
let noticeTimer: ReturnType<typeof setTimeout> | undefined;

const showProgress = (nth: number, count: number): void =>
  usePhotoUploads.setState({ progress: { nth, count } });

function finish(uploaded: number): void {
  clearTimeout(noticeTimer);
  usePhotoUploads.setState(({ finished }) => ({ progress: null, finished: finished + 1, uploaded }));
  noticeTimer = setTimeout(() => usePhotoUploads.setState({ uploaded: 0 }), NOTICE_MS);
}

export const photoCountText = (count: number): string => `${count} photo${count === 1 ? '' : 's'}`;

/** Uploads chosen photos to the library, after earlier uploads have finished. */
export const uploadChosenPhotos = (files: PickedFile[]): Promise<void> =>
  afterEarlierUploads(async () => {
    usePhotoUploads.setState({ uploaded: 0 });
    const accepted = (await uploadMultipleMedia(files, showProgress)).length;
    const failed = files.length - accepted;
    if (!accepted) {
      usePhotoUploads.setState({ progress: null });
      return showInAppToast('error', 'Failed to upload selected photos.');
    }
    finish(accepted);
    if (failed) showInAppToast('info', `Uploaded ${photoCountText(accepted)}, ${failed} failed.`);
    else showInAppToast('success', `Uploaded ${photoCountText(accepted)}!`);
  });

export const uploadCameraPhoto = ({ uri, name, type }: PickedFile): Promise<void> =>
  afterEarlierUploads(async () => {
    usePhotoUploads.setState({ uploaded: 0 });
    showProgress(1, 1);
    try {
      await uploadMedia(uri, name || `camera_${clock.now()}.jpg`, type || 'image/jpeg');
      finish(1);
      showInAppToast('success', 'Camera photo uploaded successfully!');
    } catch (error) {
      usePhotoUploads.setState({ progress: null });
      showInAppToast('error', describeError(error, 'Failed to upload camera photo.'));
    }
  });

/** Photos that are taken with the camera for the library. */
export const libraryPhotos = recoverablePhotos<null>('library');

libraryPhotos.onRecovered((photo) => void uploadCameraPhoto(photo));
