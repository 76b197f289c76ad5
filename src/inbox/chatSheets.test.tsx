import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { currentAlert } from '../../tests/currentAlert';
import { katli, modak } from '../../tests/examples';
import { press, type } from '../../tests/fingers';
import { settle } from '../../tests/settle';
import { GlobalCustomAlertHost } from '../foundation/alerts/GlobalCustomAlertHost';
import type { CatalogBank } from '../foundation/records/catalogRecords';
import { keyValue } from '../platform/keyValue';
import { AddNewContactModal } from './AddNewContactModal';
import type { ChatMessage } from './chatRecords';
import { ComposeChatModal } from './chats/ComposeChatModal';
import { StarredMessagesModal } from './messages/StarredMessagesModal';
import { AiAssistPanel } from './writing/AiAssistPanel';
import { CannedRepliesModal } from './writing/CannedRepliesModal';
import { CatalogPickerModal } from './writing/CatalogPickerModal';
import { PaymentRequestModal } from './writing/PaymentRequestModal';

const onClose = jest.fn();
beforeEach(() => onClose.mockClear());

const bank = (id: number, bank_name: string, upi_id = ''): CatalogBank => ({
  id,
  bank_name,
  upi_id,
  account_no: '',
  show_qr: true,
});
const banks = [bank(2, 'Sahyadri'), bank(3, 'HDFC', 'shop@hdfc'), bank(4, 'Saraswat', 'shop@saraswat')];

test.each([
  ['', 0],
  ['1,000', 1000],
  ['12.5', 12.5],
  ['₹ 1,20,000', 120000],
  ['12,5', 12.5],
  ['1,5000', null],
  ['abc', null],
  ['-5', null],
  ['10 20', null],
])('an amount typed as "%s" requests %p', async (typed, amount) => {
  const onSend = jest.fn().mockResolvedValue(true);
  await render(
    <>
      <PaymentRequestModal visible to="919822012345" banks={banks} onSend={onSend} onClose={onClose} />
      <GlobalCustomAlertHost />
    </>,
  );
  await type('Amount (₹)', typed);
  await press('Saraswat (shop@saraswat)');
  await press('Send UPI QR Card');
  if (amount === null) {
    expect(await screen.findByText(`“${typed}” is not an amount.`)).toBeVisible();
    await press('OK');
  } else await waitFor(() => expect(onClose).toHaveBeenCalled());
  expect(onSend.mock.calls).toEqual(amount === null ? [] : [[amount, 4]]);
});

test('bank accounts without a UPI id are not offered', async () => {
  const onSend = jest.fn().mockResolvedValue(true);
  const sheet = (offered: CatalogBank[]) => (
    <PaymentRequestModal visible to="919822012345" banks={offered} onSend={onSend} onClose={onClose} />
  );
  const { rerender } = await render(sheet(banks.slice(0, 1)));
  expect(screen.getByRole('button', { name: 'Send UPI QR Card' })).toBeDisabled();
  await rerender(sheet(banks));
  expect(screen.queryByText('Sahyadri')).toBeNull();
  await press('Send UPI QR Card');
  expect(onSend).toHaveBeenCalledWith(0, 3);
});

test('a payment request keeps its amount until it is sent, and the next one starts empty', async () => {
  const onSend = jest.fn().mockResolvedValueOnce(false).mockResolvedValue(true);
  const sheet = (visible: boolean) => (
    <PaymentRequestModal
      visible={visible}
      to="919822012345"
      banks={banks}
      onSend={onSend}
      onClose={onClose}
    />
  );
  const { rerender } = await render(sheet(true));
  await type('Amount (₹)', '500');
  await press('Send UPI QR Card');
  await settle();
  expect(onClose).not.toHaveBeenCalled();
  await press('Send UPI QR Card');
  await waitFor(() => expect(onClose).toHaveBeenCalledTimes(1));
  expect(onSend.mock.calls).toEqual([
    [500, 3],
    [500, 3],
  ]);
  await rerender(sheet(false));
  await rerender(sheet(true));
  expect(screen.getByLabelText('Amount (₹)')).toHaveProp('value', '');
});

test.each([
  ['98220 12345', 'Namaste', ['9822012345', 'Namaste']],
  ['098220 12345', ' Namaste ', ['9822012345', 'Namaste']],
  ['+44 7911 123456', 'Hello', ['+447911123456', 'Hello']],
  ['44 7911 123456', 'Hello', ['+447911123456', 'Hello']],
  ['', 'Hello', 'Please enter a valid 10-digit mobile number'],
  // A number with one digit too many must not be taken for a foreign one.
  ['98220123456', 'Hello', 'A mobile has 10 digits, this one 11.'],
  ['098220 1234', 'Hello', 'A mobile has 10 digits, this one 9.'],
  ['9822012345', ' ', 'Please type a message'],
])('a first text to "%s" saying "%s"', async (number, text, expected) => {
  const onSend = jest.fn().mockResolvedValue(false);
  await render(
    <>
      <ComposeChatModal visible onSend={onSend} onClose={onClose} />
      <GlobalCustomAlertHost />
    </>,
  );
  await type('Customer Mobile Number', number);
  await type('Message', text);
  await press('Send & Open Conversation');
  if (typeof expected === 'string') {
    expect(await screen.findByText(expected)).toBeVisible();
    return press('OK');
  }
  await settle();
  expect(onSend.mock.calls).toEqual([expected]);
  // Sending failed, so the sheet stays open with the text.
  expect(onClose).not.toHaveBeenCalled();
  expect(screen.getByLabelText('Message')).toHaveProp('value', text);
});

test('a new customer is saved with a ten-digit number, and a failure keeps the typed text', async () => {
  const onSave = jest.fn().mockRejectedValueOnce(new Error('no line')).mockResolvedValue(true);
  await render(
    <AddNewContactModal
      visible
      initialName="Anjali"
      initialPhone="09822012345"
      onSave={onSave}
      onClose={onClose}
    />,
  );
  await type('City / Area (Optional)', ' Pune ');
  await press('Save Contact & Start Chat');
  await settle();
  expect(onClose).not.toHaveBeenCalled();
  await type('WhatsApp / Mobile Number *', '+91 98220-12346');
  await press('Save Contact & Start Chat');
  await waitFor(() => expect(onClose).toHaveBeenCalled());
  expect(onSave.mock.calls.map(([contact]) => contact)).toEqual([
    { name: 'Anjali', mobile: '9822012345', city: 'Pune', address: '' },
    { name: 'Anjali', mobile: '9822012346', city: 'Pune', address: '' },
  ]);
});

test('quick replies are stored on the phone, with defaults until they are changed', async () => {
  const stored = async () => JSON.parse((await keyValue.get('kvr_canned_replies_v1')) ?? 'null');
  const onSelect = jest.fn();
  await render(<CannedRepliesModal visible onSelect={onSelect} onClose={onClose} />);
  await screen.findByText('Ji, aapka order ready hai.');
  expect(await stored()).toBeNull();

  await type('Type new quick snippet…', ' Aaj band hai. ');
  await press('Add');
  await waitFor(async () => expect(await stored()).toHaveLength(6));
  expect((await stored())[0]).toBe('Aaj band hai.');
  await press('Aaj band hai.');
  expect([onSelect.mock.calls, onClose.mock.calls.length]).toEqual([[['Aaj band hai.']], 1]);

  for (let left = 6; left > 0; left--) {
    await waitFor(() => expect(screen.getAllByRole('button', { name: /^Delete / })).toHaveLength(left));
    await fireEvent.press(screen.getAllByRole('button', { name: /^Delete / })[0]!);
  }
  await waitFor(async () => expect(await stored()).toEqual([]));
  await screen.unmount();
  await render(<CannedRepliesModal visible onSelect={onSelect} onClose={onClose} />);
  await settle();
  expect(screen.queryByRole('button', { name: /^Delete / })).toBeNull();
  // The default replies only come back if the stored list is unreadable.
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  await keyValue.set('kvr_canned_replies_v1', '["Aaj ba');
  await screen.unmount();
  await render(<CannedRepliesModal visible onSelect={onSelect} onClose={onClose} />);
  expect(await screen.findByText('Ji, aapka order ready hai.')).toBeVisible();
});

test('a quick reply that cannot be stored goes back to its field', async () => {
  await render(<CannedRepliesModal visible onSelect={jest.fn()} onClose={onClose} />);
  await type('Type new quick snippet…', 'Aaj band hai.');
  jest.spyOn(keyValue, 'set').mockRejectedValueOnce(new Error('full'));
  await press('Add');
  await settle();
  expect(currentAlert().title).toBe('Not Saved');
  expect(screen.getByLabelText('Type new quick snippet…')).toHaveDisplayValue('Aaj band hai.');
});

test('a product is found by its name and sent by its own button', async () => {
  const onSelect = jest.fn();
  await render(
    <CatalogPickerModal visible products={[katli, modak]} onSelectProduct={onSelect} onClose={onClose} />,
  );
  expect(screen.getByText('₹35/Pcs')).toBeVisible();
  await type('Search products…', ' katli ');
  await waitFor(() => expect(screen.queryByText('Modak')).toBeNull());
  await press('Send Kaju Katli');
  expect(onSelect).toHaveBeenCalledWith(katli);
});

test('starred messages are listed with who said them, and a photo opens', async () => {
  const onMediaPress = jest.fn();
  const onUnstar = jest.fn();
  const said = { direction: 'incoming', msg_type: 'text', message: 'Kal chahiye', created_at: '' };
  const messages = [
    { ...said, id: 1 },
    { ...said, id: 2, message: '', msg_type: 'image', media_url: 'https://media.example.com/a.jpg' },
    { ...said, id: 3, message: 'Ji', direction: 'outgoing' },
  ] as ChatMessage[];
  const sheet = (starredIds: number[]) => (
    <StarredMessagesModal
      visible
      messages={messages}
      starredIds={starredIds}
      onUnstar={onUnstar}
      onMediaPress={onMediaPress}
      onClose={onClose}
    />
  );
  const { rerender } = await render(sheet([3, 2, 99]));
  expect(screen.getByText('2 saved messages')).toBeVisible();
  expect(screen.queryByText('Kal chahiye')).toBeNull();
  expect(screen.getByText('You')).toBeVisible();
  await fireEvent.press(screen.getByText('[image]'));
  expect(onMediaPress).toHaveBeenCalledWith(
    expect.objectContaining({ url: 'https://media.example.com/a.jpg' }),
  );
  await fireEvent.press(screen.getAllByRole('button', { name: 'Unstar message' })[0]!);
  expect(onUnstar).toHaveBeenCalledWith(messages[1]);
  await rerender(sheet([]));
  expect(screen.getByText('No starred messages')).toBeVisible();
});

test('a new analysis replaces the assistant’s last suggestions', async () => {
  const onUseDraft = jest.fn();
  const onActionPress = jest.fn();
  const actions = [{ label: 'Send Catalog', action: 'catalog' }];
  const panel = (loading: boolean) => (
    <AiAssistPanel
      data={{ summary: 'Wants katli.', draft: 'Ji, kitna?', actions }}
      loading={loading}
      onUseDraft={onUseDraft}
      onActionPress={onActionPress}
      onClose={onClose}
    />
  );
  const { rerender } = await render(panel(false));
  await press('Use Draft');
  await press('Send Catalog');
  expect([onUseDraft.mock.calls, onActionPress.mock.calls]).toEqual([[['Ji, kitna?']], [['catalog']]]);
  await rerender(panel(true));
  expect(screen.queryByText('Wants katli.')).toBeNull();
  expect(screen.getByText('Reading & analyzing conversation…')).toBeVisible();
});
