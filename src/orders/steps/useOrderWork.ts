import { showInAppToast, tellFailure } from '../../foundation/alerts/alertStore';
import { noteScreenChange } from '../../foundation/kit/doubleTaps';
import { useOneAtATime } from '../../foundation/turns/useOneAtATime';
import { haptics } from '../../platform/haptics';
import type { Order, OrderStatus } from '../../foundation/records/orderRecords';
import { photos } from '../../platform/photos';
import { BOARD_WORDS, type OrderWords } from '../orderWords';
import { askBagPhoto, bagPhotos } from '../packing/askBagPhoto';
import { type PickupCollection, type StepResult, updateOrderStatus } from './orderSteps';
import { uploadPackingPhoto } from './orderWrites';
import { askPickupHandover } from './pickupHandover';

/** Changes of one order run one at a time, from whichever page they were started. */
export const useOrderWork = (orderId: number) => useOneAtATime(`order ${orderId}`);

type Proof = { photo?: string; collection?: PickupCollection };

async function sendStep(
  orderId: number,
  status: OrderStatus,
  { photo, collection }: Proof,
  words: OrderWords,
): Promise<StepResult> {
  haptics.medium();
  const upload = photo ? await uploadPackingPhoto(orderId, photo) : null;
  const photoUrl = upload?.success ? upload.photo_url : undefined;
  const result = await updateOrderStatus(orderId, status, true, photoUrl, collection);
  if (result.success) {
    haptics.success();
    if (photo && !photoUrl) showInAppToast('error', 'The order is ready, but its photo could not be saved.');
  } else {
    haptics.error();
    // Somebody in a hurry has gone on to another order by now.
    tellFailure(`${result.heldByName ? words.held : words.refused} · #${orderId}`, result.error);
  }
  return result;
}

bagPhotos.whenLate((photo, { orderId }) => {
  void photos
    .read(photo)
    // The bag is packed all the same.
    .catch(() => undefined)
    .then((bag) => sendStep(orderId, 'ready', { photo: bag }, BOARD_WORDS));
});

/**
 * The steps of one order. `ended` hears of each with its outcome, which the person has been told by then;
 * until its own work is done the order counts as busy.
 */
export function useOrderSteps(order: Order, words: OrderWords, ended: (result: StepResult) => unknown) {
  const { running, start } = useOrderWork(order.id);
  const send = (status: OrderStatus, proof: Proof = {}) =>
    void start(async () => {
      await ended(await sendStep(order.id, status, proof, words));
      // "Deliver" takes the place of "Dispatch", and asks nothing.
      noteScreenChange();
    });

  return {
    running,
    /** Asks first for what the step wants: the bag's photo, or how the customer paid. */
    take(status: OrderStatus): void {
      if (status === 'ready') askBagPhoto(order.id, words, (photo) => send(status, { photo }));
      else if (status === 'delivered' && order.order_type === 'pickup' && order.status === 'ready')
        askPickupHandover(order, (collection) => send(status, { collection }));
      else send(status);
    },
  };
}
