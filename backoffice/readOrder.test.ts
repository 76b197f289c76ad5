import type { MessageRow } from './inbox.ts';
import { readOrder } from './readOrder.ts';
import { openShop } from './shop.ts';

const wrote = (...lines: string[]): MessageRow[] =>
  lines.map(
    (message) =>
      ({ message, direction: 'incoming', msg_type: 'text', created_at: '2026-12-26 10:00:00' }) as MessageRow,
  );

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
  const read = readOrder(openShop(), wrote(...lines));
  expect(read.map(({ name, grams }) => [name, grams].filter(Boolean).join(' ')).join(', ')).toBe(order);
});
