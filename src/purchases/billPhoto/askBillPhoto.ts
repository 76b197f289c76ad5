import { askStaff, tellMissing } from '../../foundation/alerts/alertStore';
import { photosFor } from '../../foundation/storage/latePhotos';
import { type PickedFile, photos } from '../../platform/photos';

type Question = {
  title: string;
  message: string;
  /** What the permission is for: "to scan a bill". */
  purpose: string;
  /** Above 0 and below 1. */
  quality: number;
};

export const billPhotos = photosFor<null>('bill');

/** Asks where the picture of a bill comes from. Whoever gets the way there takes it, and may come back with nothing. */
export function askBillPhoto(
  { title, message, purpose, quality }: Question,
  onChosen: (pick: () => Promise<PickedFile | undefined>) => void,
): void {
  async function take(): Promise<PickedFile | undefined> {
    if (await photos.mayTake()) return (await photos.takeFile(quality)) ?? undefined;
    tellMissing('Permission needed', `Allow camera / photos ${purpose}.`);
    return undefined;
  }
  const got = (pick: () => Promise<PickedFile | undefined>) => () =>
    billPhotos.get('the supplier’s bill', null, pick);
  const choose = async () => (await photos.chooseFiles(quality, 1))[0];
  askStaff(title, message, [
    { text: 'Camera', onPress: () => onChosen(got(take)) },
    { text: 'Gallery', onPress: () => onChosen(got(choose)) },
    { text: 'Cancel', style: 'cancel' },
  ]);
}
