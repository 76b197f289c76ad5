import { showQuestionAlert, showWarningAlert } from '../../foundation/alerts/alertStore';
import { recoverablePhotos } from '../../foundation/storage/recoverablePhotos';
import { photos, type PickedFile } from '../../platform/photos';

type Question = {
  /** Token of the bill that is being entered; empty when the photo starts a new bill. */
  token?: string;
  title: string;
  message: string;
  /** What the permission is for: "to scan a bill". */
  purpose: string;
  /** Image quality, above 0 and below 1. */
  quality: number;
};

/**
 * The photos of one bill. Android may end the app while its camera is open; the photo is then delivered to the same
 * bill after the restart.
 */
export const purchaseBillPhotos = (token = '') => recoverablePhotos<null>(`bill ${token}`);

/**
 * Asks whether to take or to choose the photo of a bill. `onChosen` gets a function that opens the camera or the
 * gallery and returns the photo, or undefined if the user cancels.
 */
export function askBillPhoto(
  { token, title, message, purpose, quality }: Question,
  onChosen: (pick: () => Promise<PickedFile | undefined>) => void,
): void {
  async function take(): Promise<PickedFile | undefined> {
    if (await photos.requestPermission()) return (await photos.takeFile(quality)) ?? undefined;
    showWarningAlert('Permission needed', `Allow camera / photos ${purpose}.`);
    return undefined;
  }
  const pickForBill = (pick: () => Promise<PickedFile | undefined>) => () =>
    purchaseBillPhotos(token).get('the supplier’s bill', null, pick);
  const choose = async () => (await photos.chooseFiles(quality, 1))[0];
  showQuestionAlert(title, message, [
    { text: 'Camera', onPress: () => onChosen(pickForBill(take)) },
    { text: 'Gallery', onPress: () => onChosen(pickForBill(choose)) },
    { text: 'Cancel', style: 'cancel' },
  ]);
}
