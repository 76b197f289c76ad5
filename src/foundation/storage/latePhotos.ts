import { clock } from '../../platform/clock';
import { keyValue } from '../../platform/keyValue';
import { type PickedFile, photos } from '../../platform/photos';
import { askStaff } from '../alerts/alertStore';
import { ownerOfWork } from '../session/session';
import { whileSignedIn } from '../session/whileSignedIn';
import { keepValue, keptValue } from './keptValue';

/** What a photo is wanted for, noted before the camera opens. */
type Errand = {
  kind: string;
  about: unknown;
  /** Ends the question "Use the photo for …?" */
  name: string;
  by: string;
  /** By the phone's own clock. */
  since: number;
  /** It has come back, and nobody has said yet what shall become of it. */
  photo?: PickedFile;
};

const KEY = '@kvr_photo_for';

/** The camera may still write when the app starts anew. */
const LOOKS = 3;
const LOOK_EVERY_MS = 1000;

const takers = new Map<string, (photo: PickedFile, about: never) => void>();
let isHere = false;
let isOut = false;
let isAsking = false;

const note = (errand: Errand): Promise<void> => keepValue(KEY, errand);
const forget = (): Promise<void> => keyValue.remove(KEY).catch(() => {});

async function findPhoto(since: number): Promise<PickedFile | null> {
  for (let look = 1; look <= LOOKS; look++) {
    const photo = await photos.waiting(since).catch(() => null);
    if (photo) return photo;
    await new Promise((resolve) => setTimeout(resolve, LOOK_EVERY_MS));
  }
  return null;
}

async function bringBack(): Promise<void> {
  const errand = await keptValue<Errand>(KEY);
  const take = errand && takers.get(errand.kind);
  if (!errand || !take || errand.by !== (await ownerOfWork())) return;
  const photo = errand.photo ?? (await findPhoto(errand.since));
  // Somebody is at the camera again by now.
  if (isOut) return;
  if (!photo) return forget();
  await note({ ...errand, photo });
  askStaff(
    'Your photo is still here',
    `The phone had closed the app while its camera was open. Use the photo for ${errand.name}?`,
    [
      { text: 'Throw Away', style: 'cancel', onPress: () => void forget() },
      {
        text: 'Use Photo',
        onPress: () => {
          void forget();
          take(photo, errand.about as never);
        },
      },
    ],
  );
}

function look(): void {
  if (!isHere || isOut || isAsking) return;
  isAsking = true;
  void bringBack().finally(() => {
    isAsking = false;
  });
}

whileSignedIn(() => {
  isHere = true;
  // A window that was made anew hears nothing more of the camera that the last one had opened.
  isOut = false;
  look();
  return () => {
    isHere = false;
  };
});

/**
 * Photos that are taken for something of this kind. A phone with little memory ends the app while its camera is
 * open, and the picture is found at the next start.
 */
export const photosFor = <About>(kind: string) => ({
  /** Opens the camera or the gallery by `pick`, and answers what comes back while the app lives on. */
  async get<Photo>(name: string, about: About, pick: () => Promise<Photo>): Promise<Photo> {
    isOut = true;
    const since = clock.onPhone(clock.now()).getTime();
    await note({ kind, about, name, by: await ownerOfWork(), since });
    try {
      return await pick();
    } finally {
      isOut = false;
      await forget();
    }
  },

  /** Who uses one that comes back later. Answers how to say that nobody does any more. */
  whenLate(use: (photo: PickedFile, about: About) => void): () => void {
    takers.set(kind, use);
    look();
    return () => {
      if (takers.get(kind) === use) takers.delete(kind);
    };
  },
});
