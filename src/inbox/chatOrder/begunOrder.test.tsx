import { render, screen } from '@testing-library/react-native';
import { press } from '../../../tests/fingers';
import { katli, modak } from '../../../tests/examples';
import { withQty } from '../../catalogue/pricing';
import { emptyChat } from '../chats/chatList';
import { withNews } from './begunOrder';
import { type ChatOrderLine, orderLineOf } from './chatOrder';
import { OrderBuilderModal } from './OrderBuilderModal';

const barfi = { ...modak, id: 99, name: 'Barfi' };
const GOODS = { katli, modak, barfi };

/** "katli 500, modak" as it is read anew each time; behind the grams may stand how many. */
const readAs = (text: string): ChatOrderLine[] =>
  text
    .split(', ')
    .filter(Boolean)
    .map((one) => {
      const [name, grams, qty] = one.split(' ');
      return withQty(orderLineOf(GOODS[name as keyof typeof GOODS], Number(grams ?? 0)), Number(qty ?? 1));
    });

/** What is read, in the whole chat or in one message of it, and what somebody presses then. */
type Step = { all: string; press?: string[] } | { message: string; press?: string[] };

test('more of the same goods stays at the grade and rate that were agreed', () => {
  const [line] = readAs('katli 500') as [ChatOrderLine];
  const agreed = { ...line, quality_id: 7, quality_name: 'Classic', rate_override: 1000 };
  const order = { lines: [agreed], read: [line], day: '', payment: null, address: '', isPart: false };
  expect(withNews(order, { lines: readAs('katli 2000') }).lines).toMatchObject([
    { quality_id: 7, grams: 2000, rate_override: 1000, amount: 2000 },
  ]);
});

test.each<[string, Step[], string]>([
  [
    'more of the same sweet in another size joins what was ordered',
    [{ all: 'katli 500' }, { all: 'katli 500, katli 250' }],
    '1 Kaju Katli 500, 1 Kaju Katli 250',
  ],
  [
    'of two sizes one is changed, and the other stays',
    [{ all: 'katli 500, katli 250' }, { all: 'katli 1000, katli 250' }],
    '1 Kaju Katli 250, 1 Kaju Katli 1000',
  ],
  [
    'two boxes and one of their weight together are two things',
    [{ all: 'katli 250 2, katli 500' }, { all: 'katli 250 2, katli 500' }],
    '2 Kaju Katli 500, 1 Kaju Katli 500',
  ],
  [
    'what was made of it by hand outlives one message and the next reading',
    [
      {
        all: 'katli 250, modak',
        press: ['One more Kaju Katli', 'Remove Modak', 'Add Product', 'Send Barfi'],
      },
      { message: 'katli 500' },
      { message: '' },
      { all: 'katli 250, modak, katli 500' },
    ],
    '1 Barfi 300, 1 Kaju Katli 500',
  ],
  [
    'a message that is taken twice changes nothing that was told, and brings back what was removed',
    [
      { message: 'katli 250, modak', press: ['One more Kaju Katli', 'Remove Modak'] },
      { message: 'katli 250, modak' },
    ],
    '2 Kaju Katli 500, 1 Modak 300',
  ],
  [
    'what the customer takes back goes, what was added by hand stays',
    [
      { all: 'katli 250, modak', press: ['One more Kaju Katli', 'Add Product', 'Send Barfi'] },
      { all: 'katli 250' },
    ],
    '2 Kaju Katli 500, 1 Barfi 300',
  ],
  [
    'what was added by hand and is read in the chat by now is there once',
    [{ all: 'katli 250', press: ['Add Product', 'Send Modak'] }, { all: 'katli 250, modak' }],
    '1 Kaju Katli 250, 1 Modak 300',
  ],
])('%s', async (_, steps, left) => {
  const onSendToPos = jest.fn();
  const chat = emptyChat('919822039595');
  for (const [nth, step] of steps.entries()) {
    const isPart = 'message' in step;
    await render(
      <OrderBuilderModal
        visible
        chat={chat}
        products={Object.values(GOODS)}
        initialDraft={readAs(isPart ? step.message : step.all)}
        isPart={isPart}
        onSendToPos={onSendToPos}
        onSubmit={jest.fn()}
        onClose={jest.fn()}
      />,
    );
    for (const button of step.press ?? []) await press(button);
    if (nth === steps.length - 1) await press('Load into POS');
    await screen.unmount();
  }
  const [lines, { isPart }] = onSendToPos.mock.lastCall as [ChatOrderLine[], { isPart: boolean }];
  expect(lines.map(({ qty, product_name, grams }) => `${qty} ${product_name} ${grams}`).join(', ')).toBe(
    left,
  );
  // What is read in the whole chat is the whole order, and takes the place of all that was loaded.
  expect(isPart).toBe(steps.every((step) => 'message' in step));
});
