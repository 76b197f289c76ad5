import { tellFailure, tellMissing } from '../../foundation/alerts/alertStore';
import { reasonOf } from '../../foundation/requests/failures';
import { haptics } from '../../platform/haptics';
import { type PickedFile, photos } from '../../platform/photos';
import type { ChatId } from '../conversations';
import { sendMedia } from './sending';
import { clock } from '../../platform/clock';

const PHOTO = 0.8;
const DOCUMENT = 0.9;

/** The phone has written a JPEG, also of an "IMG_7.HEIC", and the customer's goes by the name. */
function sentName({ uri, name }: PickedFile, otherwise: string): string {
  const ending = /\.\w+$/.exec(uri)?.[0];
  if (!ending) return name ?? `${otherwise}.jpg`;
  return (name?.replace(/\.\w+$/, '') ?? otherwise) + ending;
}

/** Whoever a picture is for is settled before it is taken: the camera may bring back another chat. */
async function send(
  chat: ChatId,
  pick: () => Promise<PickedFile | null | undefined>,
  as: 'image' | 'document',
  name: string,
  failed: { title: string; otherwise: string },
): Promise<void> {
  let file: PickedFile | null | undefined;
  try {
    file = await pick();
  } catch (error) {
    tellFailure(failed.title, reasonOf(error, failed.otherwise));
    return;
  }
  if (!file) return;
  haptics.medium();
  await sendMedia(chat, { ...file, name: sentName(file, `${name}_${clock.now()}`) }, as);
}

export async function sendCameraPhoto(chat: ChatId): Promise<void> {
  // A camera that cannot even be asked about fails when it is opened.
  if (await photos.mayTake().catch(() => true))
    return send(chat, () => photos.takeFile(PHOTO), 'image', 'camera', {
      title: 'Camera Error',
      otherwise: 'Could not open camera',
    });
  tellMissing('Camera Permission Required', 'Please allow camera access to take and send photos.');
}

export const sendGalleryPhoto = (chat: ChatId): Promise<void> =>
  send(chat, async () => (await photos.chooseFiles(PHOTO, 1))[0], 'image', 'gallery', {
    title: 'Error',
    otherwise: 'Could not pick photo',
  });

/** A photo or video that the customer gets as a file, in full. */
export const sendDocument = (chat: ChatId): Promise<void> =>
  send(chat, () => photos.chooseEither(DOCUMENT), 'document', 'document', {
    title: 'Document Error',
    otherwise: 'Could not pick file',
  });
