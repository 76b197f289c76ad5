/*
 * Tests the live strip together with the real picker, store and message client, against a
 * simulated `office` whose chats the tests read and change. Faults added to the office lose, hold
 * or refuse a request, which lets a test decide what happens while a card is under way. A held
 * request goes on only when the function returned by `hold` is called. The checks look at the
 * screen, at the `onSent` calls and at what the office has received.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { press } from '../../../tests/fingers';
import { waitForHeldRequest } from '../../../tests/waitForHeldRequest';
import { keepToken } from '../../foundation/session/token';
import { settle } from '../../../tests/settle';
import { fetchWhatsAppMessages } from '../inboxClient';
import { WebsiteLiveStrip } from './WebsiteLiveStrip';
import { setWebsiteLive } from './websiteLive';

/**
 * Looked up anew at each call, so a test sees the chat as it is in the office at that moment,
 * including messages that have just arrived.
 */
const visitor = () => office.shop.inbox.chats.find(({ live }) => live?.online)!;
const onSent = jest.fn();

beforeEach(() => {
  // The mock is shared by all tests here, so calls left from an earlier one would spoil checks
  // such as `not.toHaveBeenCalled`.
  onSent.mockClear();
  return keepToken(office.tokenFor(1));
});

const open = (waId = visitor().wa_id, customerId: number | null = null) =>
  render(<WebsiteLiveStrip waId={waId} customerId={customerId} onSent={onSent} />);

test('the live status follows the responses to message requests', async () => {
  const chat = visitor();
  await fetchWhatsAppMessages(chat.wa_id);
  await open();
  expect(screen.getByText('Now: Sugar Free Sweets')).toBeTruthy();
  expect(screen.getByText('Cart 2 items · ₹1,240')).toBeTruthy();
  // Changes the office's copy only; the strip learns of it with the next fetch. The cart count of
  // 0 must remove the cart row, and going offline must turn 'Now' into 'Last'.
  chat.live = { ...chat.live!, online: false, cart: { count: 0, total: 0 }, checkout_step: 'payment_failed' };
  await act(() => fetchWhatsAppMessages(chat.wa_id));
  expect(screen.getByText('Last: Sugar Free Sweets')).toBeTruthy();
  expect(screen.getByText('Payment failed / cancelled')).toBeTruthy();
  expect(screen.queryByText(/^Cart/)).toBeNull();
  // The website sends numbers and flags as strings.
  const cart = { count: '1', total: '480.00' };
  // The text '0' is truthy in JavaScript, so a plain check of `online` would show 'Now'. The count
  // '1' must become a number too, or the row would read '1 items'.
  await act(() => setWebsiteLive(chat.wa_id, { viewing: 'Gift boxes', online: '0', cart }));
  expect(screen.getByText('Last: Gift boxes')).toBeTruthy();
  expect(screen.getByText('Cart 1 item · ₹480')).toBeTruthy();
  // A response without a live status changes nothing, and neither does the status of another chat.
  await act(() => setWebsiteLive(chat.wa_id, undefined));
  await act(() => setWebsiteLive('web_other', { viewing: 'Sugar Free Sweets' }));
  expect(screen.getByText('Last: Gift boxes')).toBeTruthy();
});

test('builds a cart for the visitor, and keeps it if sending fails', async () => {
  await open();
  await press('Build Cart');
  await fireEvent.press(await screen.findByRole('checkbox', { name: 'Kaju Katli' }));
  await press('One more Kaju Katli');
  await press('500g');
  // Loses one send only, so the second press of the button gets its answer.
  office.faults.add({ kind: 'lose', on: 'kq_send_whatsapp_message', times: 1 });
  await press('Send (1)');
  await screen.findByText('Network error. Check your connection.');
  expect(onSent).not.toHaveBeenCalled();
  // Pressed without picking again: this works only if the failure has left the picker open with
  // its product, quantity and pack.
  await press('Send (1)');
  await waitFor(() => expect(onSent).toHaveBeenCalled());
  expect(screen.queryByText('Build A Cart')).toBeNull();
  // The first try had arrived although its response was lost.
  const sent = visitor().messages.filter(({ web_cards }) => web_cards);
  expect(sent).toHaveLength(1);
  expect(sent[0]).toMatchObject({
    message: 'Aapke liye cart bana diya — ek tap mein order 👇',
    web_cards: [{ kind: 'list', rows: [{ name: 'Kaju Katli', sub: '2 × 500g' }] }],
  });
});

test('a cart that is being built stays open when earlier picked products are sent', async () => {
  await open();
  await press('Send Products');
  await fireEvent.press(await screen.findByRole('checkbox', { name: 'Kaju Katli' }));
  // Keeps the products request under way while the picker is closed and opened again in cart mode.
  const letGo = office.faults.hold('kq_send_whatsapp_message', 1);
  await press('Send (1)');
  await press('Close');
  await press('Build Cart');
  await fireEvent.press(await screen.findByRole('checkbox', { name: 'Kaju Katli' }));
  await settle(letGo);
  await waitFor(() => expect(onSent).toHaveBeenCalled());
  // The late success may close only a picker in products mode. This button shows that the cart
  // picker is still there with its one product.
  expect(screen.getByRole('button', { name: 'Send (1)' })).toBeVisible();
});

test('a card that is being sent cannot be sent again, and a refusal is shown', async () => {
  await open();
  const letGo = office.faults.hold('kq_send_whatsapp_message', 1);
  await press('Ask Location');
  expect(screen.getByRole('button', { name: 'Sending…' })).toBeDisabled();
  // The refusal below names no request and applies once. It is therefore added only when the
  // location request is already held, so that the checkout request is the one to meet it.
  await waitForHeldRequest();
  office.faults.add({ kind: 'refuse', error: 'The visitor has left.', times: 1 });
  await press('Open Checkout');
  await screen.findByText('The visitor has left.');
  await act(async () => letGo());
  await screen.findByRole('button', { name: 'Ask Location' });
  // Two cards were sent and one was refused, so just the location card counts.
  expect(onSent).toHaveBeenCalledTimes(1);
  // The error belongs to the card that failed, not to the products picked next.
  await press('Send Products');
  expect(screen.queryByText('The visitor has left.')).toBeNull();
});

test('AI memory is shown for the linked customer, or else for the one that the website has recognised', async () => {
  // No earlier test here stores a status for this chat, so neither source names a customer and the
  // button must be missing.
  const { rerender } = await open('web_unknown');
  expect(screen.queryByRole('button', { name: 'AI Memory' })).toBeNull();
  await act(() => setWebsiteLive('web_unknown', { customer_id: 506 }));
  await press('AI Memory');
  await screen.findByText('Talked on: WhatsApp, website');
  expect(office.requests).toContain('/api/v1/ai-security/memory/506');
  // The chat id stays the same, so the strip keeps its state and the memory sheet stays open. It
  // must now load customer 507, because the linked customer goes before the recognised 506.
  await rerender(<WebsiteLiveStrip waId="web_unknown" customerId={507} onSent={onSent} />);
  await settle();
  expect(office.requests).toContain('/api/v1/ai-security/memory/507');
});

test('a customer whose opt-out flag is "0" has not opted out of the AI memory', async () => {
  const memory = { success: true, data: { opt_out: '0', facts: [] } };
  office.faults.add({ on: '/memory/', kind: 'text', text: JSON.stringify(memory), times: 1 });
  await open('web_unknown', 506);
  await press('AI Memory');
  await screen.findByText('Nothing remembered yet.');
  expect(screen.queryByText(/asked us not to remember/)).toBeNull();
});
