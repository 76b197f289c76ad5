import { groupIndian } from '../foundation/numbers';

const SHOP = '— Kalvora Dry Fruits & Sweets';

/** Whole rupees: a chat is no invoice. */
const money = (amount: number): string => `₹${groupIndian(Math.round(amount))}`;

/** The checkout's own names for a customer who gave none are no way to greet anybody. */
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
    `Aapka bill ${bill.billNo}: *${money(bill.total)}*`,
    bill.due > 0.5 ? `Mila ${money(bill.paid)} · Baaki ${money(bill.due)}` : 'Poora payment mil gaya ✅',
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
