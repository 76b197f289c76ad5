import { askStaff, tellMissing } from '../../foundation/alerts/alertStore';
import { photosFor } from '../../foundation/storage/latePhotos';
import { type PickedFile, photos } from '../../platform/photos';

type Question = {
  /** The bill that is being entered, by its token; empty for one that the picture begins. */
  token?: string;
  title: string;
  message: string;
  /** What the permission is for: "to scan a bill". */
  purpose: string;
  /** Above 0 and below 1. */
  quality: number;
};

/** A picture that the phone had taken away with the app finds its way to its own bill. */
export const billPhotos = (token = '') => photosFor<null>(`bill ${token}`);

/** Asks where the picture of a bill comes from. Whoever gets the way there takes it, and may come back with nothing. */
export function askBillPhoto(
  { token, title, message, purpose, quality }: Question,
  onChosen: (pick: () => Promise<PickedFile | undefined>) => void,
): void {
  async function take(): Promise<PickedFile | undefined> {
    if (await photos.mayTake()) return (await photos.takeFile(quality)) ?? undefined;
    tellMissing('Permission needed', `Allow camera / photos ${purpose}.`);
    return undefined;
  }
  const got = (pick: () => Promise<PickedFile | undefined>) => () =>
    billPhotos(token).get('the supplier’s bill', null, pick);
  const choose = async () => (await photos.chooseFiles(quality, 1))[0];
  askStaff(title, message, [
    { text: 'Camera', onPress: () => onChosen(got(take)) },
    { text: 'Gallery', onPress: () => onChosen(got(choose)) },
    { text: 'Cancel', style: 'cancel' },
  ]);
}
