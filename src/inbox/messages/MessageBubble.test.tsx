import { fireEvent, render, screen } from '@testing-library/react-native';
import { openOutsideLink } from '../../foundation/links/outsideLinks';
import { links } from '../../platform/links';
import { type ChatMessage, messagesOf } from '../chatRecords';
import { MessageBubble } from './MessageBubble';

const message = (row: object): ChatMessage =>
  messagesOf([{ id: 7, created_at: '2026-12-25 16:05', ...row }], '919822012345', 1)[0]!;
const ours = (row: object): ChatMessage => message({ direction: 'outgoing', ...row });

const PHOTO = { msg_type: 'image', media_url: 'https://shop.in/a.jpg' };
const MARKS = /^(Read|Delivered|Sent|Not sent|Waiting to be sent|Sending)$/;

test.each<[what: ChatMessage, mark: string | undefined]>([
  [ours({ message: 'Ji', status: 'READ' }), 'Read'],
  [ours({ message: 'Ji', status: 'delivered' }), 'Delivered'],
  [ours({ message: 'Ji' }), 'Sent'],
  [ours({ message: 'Ji', status: 'failed' }), 'Not sent'],
  [ours({ message: 'Ji', status: 'queued' }), 'Waiting to be sent'],
  [ours({ ...PHOTO, status: 'pending' }), 'Sending'],
  [message({ message: 'Ji', status: 'read' }), undefined],
])('%#: only the shop’s own messages show their delivery status', async (row, mark) => {
  await render(<MessageBubble message={row} />);
  expect(screen.queryByLabelText(MARKS)?.props.accessibilityLabel).toBe(mark);
  expect(screen.getAllByText('04:05 pm')).toHaveLength(1);
});

test('a tap opens a photo or retries a failed one, and both react to a long press', async () => {
  const handlers = {
    onMediaPress: jest.fn(),
    onRetryUpload: jest.fn(),
    onLongPress: jest.fn(),
    onReply: jest.fn(),
  };
  const lost = ours({ ...PHOTO, status: 'failed' });
  await render(<MessageBubble message={lost} {...handlers} />);
  await fireEvent.press(screen.getByRole('button', { name: 'Tap to retry' }));
  expect(handlers.onRetryUpload).toHaveBeenCalledWith(lost);
  expect(handlers.onMediaPress).not.toHaveBeenCalled();

  const sent = ours({ ...PHOTO, message: 'Dekho' });
  await screen.rerender(<MessageBubble message={sent} {...handlers} />);
  await fireEvent.press(screen.getByRole('button', { name: 'Photo' }));
  expect(handlers.onMediaPress).toHaveBeenCalledWith({
    type: 'image',
    url: 'https://shop.in/a.jpg',
    title: 'Photo',
    caption: 'Dekho',
    timestamp: '2026-12-25 16:05',
  });
  await fireEvent(screen.getByRole('button', { name: 'Photo' }), 'longPress');
  await fireEvent(screen.getByText('Dekho'), 'longPress');
  expect(handlers.onLongPress.mock.calls).toEqual([[sent], [sent]]);
  expect(handlers.onReply).not.toHaveBeenCalled();
});

test('a new copy of a message only renders again if something visible has changed', async () => {
  await render(<MessageBubble message={ours({ message: 'Ji', reactions: ['👍'] })} />);
  const copy = { message: 'Ji', reactions: ['👍'], created_at: '2026-12-25 17:00' };
  await screen.rerender(<MessageBubble message={ours(copy)} />);
  expect(screen.getByText('04:05 pm')).toBeVisible();
  await screen.rerender(<MessageBubble message={ours({ ...copy, reactions: ['❤️'] })} />);
  expect(screen.getByText('❤️')).toBeVisible();
  expect(screen.getByText('05:00 pm')).toBeVisible();
});

test('links in messages only open with safe URL schemes', async () => {
  const open = jest.spyOn(links, 'open');
  await render(<MessageBubble message={message({ message: 'Dekho www.shop.in/katli!' })} />);
  await fireEvent.press(screen.getByRole('link', { name: 'www.shop.in/katli' }));
  expect(open).toHaveBeenCalledWith('https://www.shop.in/katli');

  open.mockClear();
  const others = ['intent://pay#Intent;end', 'upi://pay?pa=x', 'file:///data/x', 'javascript:alert(1)', ''];
  expect(await Promise.all(others.map(openOutsideLink))).toEqual(others.map(() => false));
  expect(open).not.toHaveBeenCalled();
  expect(await Promise.all(['tel:+912055500100', 'geo:18.5,73.8'].map(openOutsideLink))).toEqual([
    true,
    true,
  ]);
});

test('an order’s buttons pass on the original order, and are disabled without a handler', async () => {
  const order = { order_id: 'A1', items: [{ name: 'Katli', qty: 2, price: 450 }], grand_total: 900 };
  const row = message({ message: JSON.stringify(order) });
  const onOrderAction = jest.fn();
  await render(<MessageBubble message={row} onOrderAction={onOrderAction} />);
  await fireEvent.press(screen.getByRole('button', { name: '📦 Create Bill' }));
  expect(onOrderAction).toHaveBeenCalledWith('create_bill', order, 7);

  await screen.rerender(<MessageBubble key="alone" message={row} />);
  expect(screen.getByRole('button', { name: '🛒 Load into POS' })).toBeDisabled();
});
