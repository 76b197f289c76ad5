import { tellFailure, tellMissing } from '../../foundation/alerts/alertStore';
import { reasonOf } from '../../foundation/requests/failures';
import { photosFor } from '../../foundation/storage/latePhotos';
import { haptics } from '../../platform/haptics';
import { type PickedFile, photos } from '../../platform/photos';
import type { Chat } from '../chatRecords';
import { chatName } from '../chats/chatPreview';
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

type Sending = { chat: ChatId; as: 'image' | 'document'; name: string };

const chatPhotos = photosFor<Sending>('chat');

async function sendFile(file: PickedFile, { chat, as, name }: Sending): Promise<void> {
  haptics.medium();
  await sendMedia(chat, { ...file, name: sentName(file, `${name}_${clock.now()}`) }, as);
}

chatPhotos.whenLate((file, sending) => void sendFile(file, sending));

/** Whoever a picture is for is settled before it is taken: the camera may bring back another chat. */
async function send(
  to: Chat,
  pick: () => Promise<PickedFile | null | undefined>,
  as: 'image' | 'document',
  name: string,
  failed: { title: string; otherwise: string },
): Promise<void> {
  const sending: Sending = { chat: { wa_id: to.wa_id, account_id: to.account_id }, as, name };
  let file: PickedFile | null | undefined;
  try {
    file = await chatPhotos.get(`the chat with ${chatName(to)}`, sending, pick);
  } catch (error) {
    tellFailure(failed.title, reasonOf(error, failed.otherwise));
    return;
  }
  if (file) await sendFile(file, sending);
}

export async function sendCameraPhoto(chat: Chat): Promise<void> {
  // A camera that cannot even be asked about fails when it is opened.
  if (await photos.mayTake().catch(() => true))
    return send(chat, () => photos.takeFile(PHOTO), 'image', 'camera', {
      title: 'Camera Error',
      otherwise: 'Could not open camera',
    });
  tellMissing('Camera Permission Required', 'Please allow camera access to take and send photos.');
}

export const sendGalleryPhoto = (chat: Chat): Promise<void> =>
  send(chat, async () => (await photos.chooseFiles(PHOTO, 1))[0], 'image', 'gallery', {
    title: 'Error',
    otherwise: 'Could not pick photo',
  });

/** A photo or video that the customer gets as a file, in full. */
export const sendDocument = (chat: Chat): Promise<void> =>
  send(chat, () => photos.chooseEither(DOCUMENT), 'document', 'document', {
    title: 'Document Error',
    otherwise: 'Could not pick file',
  });
