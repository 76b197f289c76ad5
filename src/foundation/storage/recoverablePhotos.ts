import { clock } from '../../platform/clock';
import { keyValue } from '../../platform/keyValue';
import { photos, type PickedFile } from '../../platform/photos';
import { showQuestionAlert } from '../alerts/alertStore';
import { loadWorkOwnerId } from '../session/session';
import { runWhileSignedIn } from '../session/runWhileSignedIn';
import { readStoredValue, storeValue } from './storedValue';

/** What a photo is taken for. Stored before the camera opens. */
type PendingPhoto = {
  kind: string;
  about: unknown;
  /** Completes the question "Use the photo for …?" */
  name: string;
  by: string;
  /** When the camera was opened, by the phone's own clock, as it is compared with the photo's file time. */
  since: number;
  /** The recovered photo, once it was found. Stored until the user decides whether to use it. */
  photo?: PickedFile;
};

const KEY = '@kvr_photo_for';

/** The camera app may still be writing the file when this app starts again, so check several times. */
const MAX_CHECKS = 3;
const CHECK_EVERY_MS = 1000;

const handlers = new Map<string, (photo: PickedFile, about: never) => void>();
let isSignedIn = false;
let isPickerOpen = false;
let isAsking = false;

const store = (pending: PendingPhoto): Promise<void> => storeValue(KEY, pending);
const clear = (): Promise<void> => keyValue.remove(KEY).catch(() => {});

async function findPhoto(since: number): Promise<PickedFile | null> {
  for (let check = 1; check <= MAX_CHECKS; check++) {
    const photo = await photos.findPhotoTakenSince(since).catch(() => null);
    if (photo) return photo;
    await new Promise((resolve) => setTimeout(resolve, CHECK_EVERY_MS));
  }
  return null;
}

async function offerRecoveredPhoto(): Promise<void> {
  const pending = await readStoredValue<PendingPhoto>(KEY);
  const handler = pending && handlers.get(pending.kind);
  if (!pending || !handler || pending.by !== (await loadWorkOwnerId())) return;
  const photo = pending.photo ?? (await findPhoto(pending.since));
  // The user has opened the camera again meanwhile.
  if (isPickerOpen) return;
  if (!photo) return clear();
  await store({ ...pending, photo });
  showQuestionAlert(
    'Your photo is still here',
    `The phone had closed the app while its camera was open. Use the photo for ${pending.name}?`,
    [
      { text: 'Throw Away', style: 'cancel', onPress: () => void clear() },
      {
        text: 'Use Photo',
        onPress: () => {
          void clear();
          handler(photo, pending.about as never);
        },
      },
    ],
  );
}

function recover(): void {
  if (!isSignedIn || isPickerOpen || isAsking) return;
  isAsking = true;
  void offerRecoveredPhoto().finally(() => {
    isAsking = false;
  });
}

runWhileSignedIn(() => {
  isSignedIn = true;
  // When Android recreates the window, the result of a camera opened before that never arrives.
  isPickerOpen = false;
  recover();
  return () => {
    isSignedIn = false;
  };
});

/**
 * Opens the camera or gallery for one kind of use, such as a supplier's bill. Android may kill the app while the camera
 * is open. The photo is then found at the next start, and the user is asked whether to use it.
 */
export const recoverablePhotos = <About>(kind: string) => ({
  /**
   * Calls `pick`, which opens the camera or gallery, and returns its result. `about` says what the photo belongs to,
   * and `name` describes that to the user.
   */
  async get<Photo>(name: string, about: About, pick: () => Promise<Photo>): Promise<Photo> {
    isPickerOpen = true;
    const since = clock.toPhoneTime(clock.now()).getTime();
    await store({ kind, about, name, by: await loadWorkOwnerId(), since });
    try {
      return await pick();
    } finally {
      isPickerOpen = false;
      await clear();
    }
  },

  /**
   * Registers the function that receives a photo recovered after a restart. Returns the function that unregisters it.
   */
  onRecovered(use: (photo: PickedFile, about: About) => void): () => void {
    handlers.set(kind, use);
    recover();
    return () => {
      if (handlers.get(kind) === use) handlers.delete(kind);
    };
  },
});
