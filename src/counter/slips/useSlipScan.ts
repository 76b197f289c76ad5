import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { showErrorAlert, showSuccessAlert, showWarningAlert } from '../../foundation/alerts/alertStore';
import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import { loadWorkOwnerId } from '../../foundation/session/session';
import { type ScannedSlip, scanOrderSlip } from './scanOrderSlip';
import { recoverablePhotos } from '../../foundation/storage/recoverablePhotos';
import { haptics } from '../../platform/haptics';
import { photos, type PickedFile } from '../../platform/photos';
import { loadSlipIntoBill } from './loadSlip';

const QUALITY = 0.5;

const slipPhotos = recoverablePhotos<null>('slip');

type CounterState = {
  products: CatalogProduct[];
  /**
   * Whether a sheet is open. Then a scanned slip has to wait, because it may bring another bill to the front.
   */
  isBusy: boolean;
  /** Called when the slip's goods are in the active bill. */
  onLoaded: () => void;
};

function reportFailure(error: Partial<Error> | null): void {
  haptics.error();
  showErrorAlert('Slip nahi padh paaye', error?.message || 'Dobara photo lijiye, ya items haath se daaliye.');
}

/** Photographs a paper order slip and puts what the back office reads on it into a bill. */
export function useSlipScan(counter: CounterState): { isReading: boolean; scan: () => Promise<void> } {
  const [isReading, setReading] = useState(false);
  const latest = useRef(counter);
  const onSheetClosed = useRef<(() => void) | null>(null);
  useEffect(() => {
    latest.current = counter;
    if (!counter.isBusy) onSheetClosed.current?.();
  });

  function load(slip: ScannedSlip): void {
    const { added, unmatched } = loadSlipIntoBill(slip, latest.current.products);
    if (added) haptics.success();
    else haptics.warning();
    latest.current.onLoaded();
    if (slip.is_potential_duplicate) {
      const which = slip.duplicate_order_id ? ` (#${slip.duplicate_order_id})` : '';
      const text = `Is customer ka aisa hi order abhi 10 min mein bana hai${which}. Dobara mat banaiye.`;
      showWarningAlert('Dhyan dein', text);
    } else if (unmatched.length) {
      const text = ['Ye lines samajh nahi aayi — cart mein search se add kijiye:', ...unmatched].join('\n');
      const showResult = added ? showSuccessAlert : showWarningAlert;
      showResult(`${added} item cart mein`, text);
    }
  }

  async function takePhoto(): Promise<string | null> {
    if (await photos.requestPermission()) {
      return slipPhotos.get('the paper slip', null, () => photos.take(QUALITY));
    }
    showWarningAlert('Camera', 'Slip scan ke liye camera permission chahiye.');
    return null;
  }

  async function readSlip(get: () => Promise<string | null>): Promise<void> {
    const photo = await get();
    if (!photo) return;
    setReading(true);
    const reader = await loadWorkOwnerId();
    const slip = await scanOrderSlip(photo.slice(photo.indexOf(',') + 1));
    if (latest.current.isBusy) await new Promise<void>((resolve) => (onSheetClosed.current = resolve));
    // Another staff member may have signed in meanwhile. Then the open bills are theirs.
    if ((await loadWorkOwnerId()) === reader) load(slip);
  }

  const scan = async (get = takePhoto): Promise<void> => {
    if (!isReading)
      await readSlip(get)
        .catch(reportFailure)
        .finally(() => setReading(false));
  };
  const scanLate = useEffectEvent((photo: PickedFile) => void scan(() => photos.read(photo)));
  useEffect(() => slipPhotos.onRecovered((photo) => scanLate(photo)), []);

  return { isReading, scan: () => scan() };
}
