import { showErrorAlert, showWarningAlert } from '../../foundation/alerts/alertStore';
import { describeError } from '../../foundation/requests/failures';
import { recoverablePhotos } from '../../foundation/storage/recoverablePhotos';
import { haptics } from '../../platform/haptics';
import { photos, type PickedFile } from '../../platform/photos';
import type { Chat } from '../chatRecords';
import { chatName } from '../chats/chatPreview';
import type { ChatId } from '../conversations';
import { sendMedia } from './sending';
import { clock } from '../../platform/clock';

const PHOTO_QUALITY = 0.8;
const DOCUMENT_QUALITY = 0.9;

/** The extension comes from the file itself: the phone saves photos as JPEG, even one named "IMG_7.HEIC". */
function uploadName({ uri, name }: PickedFile, fallbackName: string): string {
  const ending = /\.\w+$/.exec(uri)?.[0];
  if (!ending) return name ?? `${fallbackName}.jpg`;
  return (name?.replace(/\.\w+$/, '') ?? fallbackName) + ending;
}

type Sending = { chat: ChatId; as: 'image' | 'document'; name: string };

const chatPhotos = recoverablePhotos<Sending>('chat');

async function sendFile(file: PickedFile, { chat, as, name }: Sending): Promise<void> {
  haptics.medium();
  await sendMedia(chat, { ...file, name: uploadName(file, `${name}_${clock.now()}`) }, as);
}

chatPhotos.onRecovered((file, sending) => void sendFile(file, sending));

/** Remembers the chat before the photo is taken, because another one may be open when the camera closes. */
async function pickAndSend(
  to: Chat,
  pick: () => Promise<PickedFile | null | undefined>,
  as: 'image' | 'document',
  name: string,
  failed: { title: string; fallbackMessage: string },
): Promise<void> {
  const sending: Sending = { chat: { wa_id: to.wa_id, account_id: to.account_id }, as, name };
  let file: PickedFile | null | undefined;
  try {
    file = await chatPhotos.get(`the chat with ${chatName(to)}`, sending, pick);
  } catch (error) {
    showErrorAlert(failed.title, describeError(error, failed.fallbackMessage));
    return;
  }
  if (file) await sendFile(file, sending);
}

export async function sendCameraPhoto(chat: Chat): Promise<void> {
  // If the permission check itself fails, go on: opening the camera will report the error.
  if (await photos.requestPermission().catch(() => true))
    return pickAndSend(chat, () => photos.takeFile(PHOTO_QUALITY), 'image', 'camera', {
      title: 'Camera Error',
      fallbackMessage: 'Could not open camera',
    });
  showWarningAlert('Camera Permission Required', 'Please allow camera access to take and send photos.');
}

export const sendGalleryPhoto = (chat: Chat): Promise<void> =>
  pickAndSend(chat, async () => (await photos.chooseFiles(PHOTO_QUALITY, 1))[0], 'image', 'gallery', {
    title: 'Error',
    fallbackMessage: 'Could not pick photo',
  });

/** Sends a photo or video as a file, less compressed than in `sendGalleryPhoto`. */
export const sendDocument = (chat: Chat): Promise<void> =>
  pickAndSend(chat, () => photos.choosePhotoOrVideo(DOCUMENT_QUALITY), 'document', 'document', {
    title: 'Document Error',
    fallbackMessage: 'Could not pick file',
  });
