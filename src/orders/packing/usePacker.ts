import { showInAppAlert } from '../../foundation/alerts/alertStore';
import { haptics } from '../../platform/haptics';
import { updateOrderStatus } from '../steps/orderSteps';
import { useOrderWork } from '../steps/useOrderWork';
import { printBagSticker } from './bagSticker';
import type { PackingOrder } from './packingBoard';
import { holderOf } from './packRules';
import { clearTicks } from './packTicks';

/** What a packer does with one order. The order is busy until the board has been read again. */
export function usePacker(order: PackingOrder, packerId: number, reload: () => Promise<void>) {
  const { id, sticker_prints: prints } = order;
  const { running, start } = useOrderWork(id);
  const isPacked = order.status === 'ready';

  const claim = () =>
    void start(async () => {
      const { success, heldByName, error } = await updateOrderStatus(id, 'preparing');
      if (success) haptics.success();
      else {
        haptics.error();
        showInAppAlert(
          `Order #${id}`,
          heldByName ? `${heldByName} pack kar raha hai.` : error || 'Nahi hua.',
        );
      }
      await reload();
    });

  const markPacked = () =>
    void start(async () => {
      const { success, heldByName, error } = await updateOrderStatus(id, 'ready');
      if (success) haptics.success();
      else {
        haptics.error();
        showInAppAlert(
          `Packed nahi hua · #${id}`,
          heldByName ? `${heldByName} ke paas hai.` : error || 'Dobara try karo.',
        );
      }
      await reload();
    });

  const printSticker = (hint = '') =>
    void start(async () => {
      const printed = await printBagSticker(order);
      if (!printed.ok) showInAppAlert(`Sticker · #${id}`, printed.reason + hint);
      await reload();
    });

  const askToPrint = () =>
    showInAppAlert(
      prints > 0 ? 'Sticker dobara print?' : 'Sticker print?',
      prints > 0
        ? `Order #${id} ka sticker ${prints} baar print ho chuka hai. Phir se print karein?`
        : `Order #${id} ka bag sticker print karein?`,
      [
        { text: 'Nahi', style: 'cancel' },
        { text: 'Print', onPress: () => printSticker() },
      ],
    );

  const openMenu = () =>
    showInAppAlert(`Order #${id}`, '', [
      { text: 'Sticker print karo', onPress: askToPrint },
      ...(isPacked ? [] : [{ text: 'Saare tick hatao', onPress: () => clearTicks(id) }]),
      ...(!isPacked && holderOf(order, packerId) === 'others'
        ? [{ text: 'Main pack karunga', onPress: claim }]
        : []),
      { text: 'Band karo', style: 'cancel' as const },
    ]);

  return {
    running,
    claim,
    markPacked,
    printSticker: () => printSticker('\n\nRider bill ka barcode bhi scan kar sakta hai.'),
    openMenu,
  };
}
