import { showQuestionAlert, showWarningAlert } from '../../foundation/alerts/alertStore';
import { recoverablePhotos } from '../../foundation/storage/recoverablePhotos';
import { photos } from '../../platform/photos';
import type { OrderWords } from '../orderWords';

const QUALITY = 0.6;

type Bag = {
  orderId: number;
  /** A colleague is packing the order, so it has to be taken over before it can be marked as ready. */
  isTakenOver: boolean;
};

export const bagPhotos = recoverablePhotos<Bag>('bag');

/**
 * Asks for a photo of the packed bag and calls `goOn` with it, or without one if the person skips the photo. "Cancel"
 * does nothing.
 */
export function askBagPhoto(bag: Bag, words: OrderWords, goOn: (photo?: string) => void): void {
  const { orderId } = bag;
  const askToSkip = () =>
    showQuestionAlert('Skip Bag Photo?', words.withoutPhoto(orderId), [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Mark Ready Without Photo', onPress: () => goOn() },
    ]);

  async function get(pick: (quality: number) => Promise<string | null>): Promise<void> {
    const name = `the packed bag of order #${orderId}`;
    const photo = await bagPhotos
      .get(name, bag, () => pick(QUALITY))
      .catch((error: unknown) => {
        console.warn('[askBagPhoto] no photo', error);
        return null;
      });
    if (photo) goOn(photo);
    else askToSkip();
  }

  async function take(): Promise<void> {
    // If the permission check itself fails, go on: opening the camera will report the error.
    if (await photos.requestPermission().catch(() => true)) return get(photos.take);
    showWarningAlert('Permission Denied', 'Camera permission is required to photograph the packed bag.', [
      { text: 'OK', onPress: askToSkip },
    ]);
  }

  showQuestionAlert('Order Packing Proof', words.bagPhoto(orderId), [
    { text: '📸 Take Photo', onPress: () => void take() },
    { text: words.choosePhoto, onPress: () => void get(photos.choose) },
    { text: 'Skip Photo', style: 'destructive', onPress: () => goOn() },
    { text: 'Cancel', style: 'cancel' },
  ]);
}
