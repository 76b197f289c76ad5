import { act, fireEvent, render, screen, waitFor, within } from '@testing-library/react-native';
import { press, pullDown } from '../../../tests/fingers';
import { getToken, keepToken } from '../../foundation/session/token';
import { AiSecurityScreen } from './AiSecurityScreen';

const channel = (name: string) => within(screen.getByLabelText(name));

async function open(staffId = 1): Promise<void> {
  await keepToken(office.tokenFor(staffId));
  await render(<AiSecurityScreen active onBack={jest.fn()} />);
}

test('turns AI replies off for a channel, and unblocks a blocked chat', async () => {
  await open();
  await screen.findByText('Kill Switch');
  // The back office names only the channels that were ever changed.
  expect(channel('Instagram AI').getByRole('button', { name: 'On' })).toBeSelected();
  expect(channel('WhatsApp AI').getByText('Tools Only — No AI replies — staff answer')).toBeTruthy();

  await fireEvent.press(channel('WhatsApp AI').getByRole('button', { name: 'Off' }));
  await channel('WhatsApp AI').findByText('Off — staff answer every message');
  expect(office.shop.aiSecurity.modes.whatsapp).toBe('off');

  await press('Unblock Website Visitor');
  await waitFor(() => expect(screen.queryByText('Website Visitor')).toBeNull());
  expect(office.shop.aiSecurity.blocked).toEqual([]);
});

test('only one change runs at a time, and an error is shown above the existing data', async () => {
  await open();
  await screen.findByText('Kill Switch');
  const letGo = office.faults.hold('/mode', 1);
  await fireEvent.press(channel('Website Chat').getByRole('button', { name: 'Off' }));
  expect(screen.getByRole('button', { name: 'Unblock Website Visitor' })).toBeDisabled();
  expect(channel('WhatsApp AI').getByRole('button', { name: 'On' })).toBeDisabled();
  office.faults.add({ on: '/ai-security', kind: 'refuse', error: 'Not now.', times: 1 });
  await act(async () => letGo());
  await screen.findByText('Not now.');
  expect(screen.getByText('Kill Switch')).toBeTruthy();
  await pullDown();
  expect(screen.queryByText('Not now.')).toBeNull();
});

test('copes with unknown values, and shows at most 40 events', async () => {
  const { aiSecurity } = office.shop;
  const event = { channel: 'whatsapp', at: '2026-10-01 10:00:00' };
  aiSecurity.events = [
    { ...event, id: 1, kind: 'fishing', customer_id: 57 },
    ...Array.from({ length: 40 }, (_, nth) => ({ ...event, id: 2 + nth, kind: `new kind ${nth}` })),
  ];
  aiSecurity.today = {} as never;
  aiSecurity.modes.website = 'paused';
  await open();
  await screen.findByText('01 Oct, 10:00 am · whatsapp · #57');
  expect(channel('Website Chat').getByText('Off — staff answer every message')).toBeTruthy();
  expect(channel('Website Chat').queryByRole('button', { selected: true })).toBeNull();
  expect(screen.getAllByText('0')).toHaveLength(2);
  expect(screen.queryByText('new kind 39')).toBeNull();
});

test.each([401, 403])('users other than the owner are told so and stay signed in (%i)', async (status) => {
  office.faults.add({ on: '/ai-security', kind: 'refuse', error: 'Please sign in again.', status });
  await open(2);
  await screen.findByText('You do not have permission for this (AI Security is owner-only).');
  expect(await getToken()).not.toBeNull();
});
