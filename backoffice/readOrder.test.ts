import type { MessageRow } from './inbox.ts';
import { chatWith } from './inbox.ts';
import { readOrder } from './readOrder.ts';
import { sell } from './sales.ts';
import { openShop, type Shop } from './shop.ts';
import { serverTime } from './time.ts';

const HOUR_MS = 3_600_000;
const MOBILE = '9820099999';

/** What the assistant reads where these were written so many hours ago. */
function readIn(shop: Shop, ...lines: [hoursAgo: number, message: string][]): string {
  const chat = chatWith(shop, `91${MOBILE}`);
  const row = { direction: 'incoming', msg_type: 'text' } as MessageRow;
  chat.messages = lines.map(([ago, message]) => ({
    ...row,
    message,
    created_at: serverTime(Date.now() - ago * HOUR_MS),
  }));
  const order = readOrder(shop, chat);
  return order
    .map(({ name, packs, grams }) => [name, packs > 1 && `${packs} ×`, grams].filter(Boolean).join(' '))
    .join(', ');
}

test.each<[string[], string]>([
  [
    [
      '2 kg kaju katli',
      '1 kg motichoor',
      'aur ek dibba soan papdi',
      'nahi 3 kg kaju katli',
      'ok',
      'kal',
      'ji',
      '🙏',
    ],
    'Kaju Katli 3000, Motichoor Ladoo 1000, Soan Papdi',
  ],
  [['क्या आज ताज़ा जलेबी मिलेगी?', 'भैया, 2 किलो काजू कतली चाहिए'], 'Kaju Katli 2000'],
  [['क्या आज ताज़ा जलेबी मिलेगी?', 'बहुत बढ़िया, 1 किलो रख दीजिए 🙏'], 'Jalebi 1000'],
  [
    ['500g sugar free kaju katli, half kilo besan ladoo', 'besan ladoo rehne do'],
    'Sugar Free Kaju Katli 500',
  ],
  [['Is the shop open on Sunday?', 'What is the rate of pista barfi'], ''],
])('%j is read as an order for %s', (lines, order) => {
  expect(readIn(openShop(), ...lines.map((line): [number, string] => [1, line]))).toBe(order);
});

test.each([
  ['1/2 kg', '500'],
  ['1 1/2 kg', '1500'],
  ['adha kilo', '500'],
  ['pav', '250'],
  ['ek kilo', '1000'],
  ['do kilo', '2000'],
  ['dedh kilo', '1500'],
  ['डेढ़ किलो', '1500'],
  ['dhai kilo', '2500'],
  ['2 x 500g', '2 × 500'],
  ['500g 2 packet', '2 × 500'],
  ['500g x 2', '2 × 500'],
  ['3 box of 250g', '3 × 250'],
])('"%s" are %s g', (amount, grams) => {
  const read = `Kaju Katli ${grams}`;
  expect(readIn(openShop(), [1, `kaju katli ${amount}`])).toBe(read);
  expect(readIn(openShop(), [1, `${amount} kaju katli chahiye`])).toBe(read);
});

test('an order that is written over two days is read whole, and once it is billed only what is wanted since', () => {
  const shop = openShop();
  const lines: [number, string][] = [
    [30, '2 kg kaju katli aur 1 kg motichoor ladoo chahiye parso ke liye'],
    [2, 'aur 500g badam barfi'],
    [1, 'deliver by 5 pm'],
  ];
  const evening = 'Kaju Katli 2000, Motichoor Ladoo 1000';
  expect(readIn(shop, ...lines)).toBe(`${evening}, Badam Barfi 500`);
  sell(shop, { cart: '[]', cust_mobile: '9820012345' }, Date.now());
  expect(readIn(shop, ...lines)).toBe(`${evening}, Badam Barfi 500`);
  shop.customers.push({ ...shop.customers[0]!, id: 9999, mobile: MOBILE });
  sell(shop, { cart: '[]', cust_mobile: MOBILE }, Date.now() - 3 * HOUR_MS);
  expect(readIn(shop, ...lines)).toBe('Badam Barfi 500');
});
