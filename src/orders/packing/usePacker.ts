import { askStaff, tellFailure } from '../../foundation/alerts/alertStore';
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

  const moveTo = (status: 'preparing' | 'ready', refused: string, isHeld: string, otherwise: string) =>
    void start(async () => {
      const { success, heldByName, error } = await updateOrderStatus(id, status);
      if (success) haptics.success();
      else {
        haptics.error();
        tellFailure(refused, heldByName ? `${heldByName} ${isHeld}` : error || otherwise);
      }
      await reload();
    });
  const claim = () => moveTo('preparing', `Order #${id}`, 'pack kar raha hai.', 'Nahi hua.');
  const markPacked = () => moveTo('ready', `Packed nahi hua · #${id}`, 'ke paas hai.', 'Dobara try karo.');

  const printSticker = (hint = '') =>
    void start(async () => {
      const printed = await printBagSticker(order);
      if (!printed.ok) tellFailure(`Sticker · #${id}`, printed.reason + hint);
      await reload();
    });

  const askToPrint = () =>
    askStaff(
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
    askStaff(`Order #${id}`, '', [
      { text: 'Sticker print karo', onPress: askToPrint },
      ...(isPacked ? [] : [{ text: 'Saare tick hatao', onPress: () => clearTicks(id) }]),
      ...(!isPacked && holderOf(order, packerId) === 'others'
        ? [{ text: 'Main pack karunga', onPress: claim }]
        : []),
      { text: 'Band karo', style: 'cancel' as const },
    ]);

  /** Two who fill one bag each would learn of it only at the end. */
  const askWhose = (): void =>
    askStaff(`Order #${id}`, `${order.assigned_staff_name || 'Koi aur'} pack kar raha hai.`, [
      { text: 'Rehne do', style: 'cancel' },
      { text: 'Main pack karunga', onPress: claim },
    ]);

  return {
    running,
    claim,
    askWhose,
    markPacked,
    printSticker: () => printSticker('\n\nRider bill ka barcode bhi scan kar sakta hai.'),
    openMenu,
  };
}
