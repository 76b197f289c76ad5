import { fetchPosCatalog } from '../../catalogue/catalogue';
import { askStaff } from '../../foundation/alerts/alertStore';
import { wholeRupees } from '../../foundation/texts/amounts';
import { dayInIndia, dayOfTime } from '../../foundation/texts/time';
import { pickupDue } from '../amountDue';
import type { Order } from '../../foundation/records/orderRecords';
import type { PickupCollection } from './orderSteps';

/** Whether a pickup stands packed in the shop since an earlier day. */
export function pickupNotCollected(order: Pick<Order, 'order_type' | 'status' | 'packed_at'>): boolean {
  const packedOn = dayOfTime(order.packed_at);
  const waits = order.order_type === 'pickup' && order.status === 'ready';
  return waits && !!packedOn && packedOn !== dayInIndia();
}

/** The account behind the counter's payment code, else the shop's first one. */
async function counterBankId(): Promise<number | undefined> {
  try {
    const { banks } = await fetchPosCatalog();
    return (banks.find(({ show_qr }) => show_qr) ?? banks[0])?.id || undefined;
  } catch {
    return undefined;
  }
}

/** Rupees below which nobody asks for money. */
const NOTHING = 0.5;

/** Before a customer leaves with a pickup: asks how the rest was paid, or only whether the bag was handed over. */
export function askPickupHandover(order: Order, collected: (how: PickupCollection) => void): void {
  const due = pickupDue(order);
  const name = order.order_no || `Order #${order.id}`;
  if (due <= NOTHING) {
    askStaff(`${name} — customer ko de diya?`, 'Payment pehle hi ho chuka hai (online).', [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Haan, de diya', onPress: () => collected({ via: 'paid' }) },
    ]);
    return;
  }
  const byUpi = async () => collected({ via: 'upi', bankAccountId: await counterBankId() });
  askStaff(`${name} — ${wholeRupees(due)} lena hai`, 'Customer ne kaise pay kiya?', [
    { text: 'Cancel', style: 'cancel' },
    { text: 'Cash', onPress: () => collected({ via: 'cash' }) },
    { text: 'UPI', onPress: () => void byUpi() },
  ]);
}
