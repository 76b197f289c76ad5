import { SHOP_NAME } from '../../foundation/config';
import { wholeRupees } from '../../foundation/texts/amounts';

const SHOP = `— ${SHOP_NAME}`;

/** Whether the checkout made up this name because none was entered. Greetings leave it out. */
const isPlaceholder = (name: string): boolean => /^(guest|customer \d{4})$/i.test(name);

export function billMessage(bill: {
  name: string;
  billNo: string;
  total: number;
  paid: number;
  due: number;
}): string {
  const name = bill.name.trim();
  return [
    `Namaste${name && !isPlaceholder(name) ? ` ${name}` : ''}! 🙏`,
    `Aapka bill ${bill.billNo}: *${wholeRupees(bill.total)}*`,
    bill.due > 0.5
      ? `Mila ${wholeRupees(bill.paid)} · Baaki ${wholeRupees(bill.due)}`
      : 'Poora payment mil gaya ✅',
    '',
    'Dhanyavaad! Phir padhariye.',
    SHOP,
  ].join('\n');
}

export const trackingMessage = (order: { name: string; orderLabel: string; url: string }): string =>
  [
    `Namaste${order.name && ` ${order.name}`}! 🍬`,
    `Aapka ${order.orderLabel} confirm hai.`,
    '',
    '🗺️ Live track kijiye (login nahi chahiye):',
    order.url,
    '',
    SHOP,
  ].join('\n');
