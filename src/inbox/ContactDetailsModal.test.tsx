import { render, screen } from '@testing-library/react-native';
import { press } from '../../tests/fingers';
import { links } from '../platform/links';
import type { Chat, ChatMessage } from './chatRecords';
import { ContactDetailsModal } from './ContactDetailsModal';
import type { ChatContactDetails } from './inboxClient';

const chat = { wa_id: '919822012345', wa_name: 'Anjali', chat_mode: 'ai', lead_stage: 'new_lead' } as Chat;
const details: ChatContactDetails = {
  customer: { order_count: 3, total_spent: 125000, credit_balance: 1250.5 },
  addresses: ['12 MG Road', '4 Baner'],
  sameHome: [{ name: '', mobile: '9822054321' }],
  orders: [],
  bills: [],
};
const photo = {
  id: 4,
  msg_type: 'image',
  message: 'Kaju',
  media_url: 'https://media.example.com/a.jpg',
} as ChatMessage;
const onToggleAiMode = jest.fn();
const onMediaPress = jest.fn();

const sheet = (one: Chat) => (
  <ContactDetailsModal
    visible
    chat={one}
    details={details}
    messages={[photo, { ...photo, id: 5, msg_type: 'text' }]}
    loading={false}
    onToggleAiMode={onToggleAiMode}
    onMediaPress={onMediaPress}
    onClose={jest.fn()}
  />
);

test('shows a customer’s details, and calls the customer and their family', async () => {
  const open = jest.spyOn(links, 'open').mockResolvedValue();
  await render(sheet(chat));
  for (const text of ['NEW LEAD', '₹1,25,000', '₹1,250.5', 'SHARED MEDIA & DOCS (1)', 'DEFAULT'])
    expect(screen.getByText(text)).toBeVisible();
  await press('Call');
  await press('Call Family');
  expect(open.mock.calls).toEqual([['tel:+919822012345'], ['tel:+919822054321']]);
  await press('Photo');
  expect(onMediaPress).toHaveBeenCalledWith(
    expect.objectContaining({ type: 'image', url: photo.media_url, title: 'Photo' }),
  );
  await press('Turn OFF');
  expect(onToggleAiMode).toHaveBeenCalledWith('human');
});

test.each(['ig_17841405822304914', 'web_9820012345678', '12345'])(
  'offers no call for %s, which is not a phone number',
  async (wa_id) => {
    await render(sheet({ ...chat, wa_id }));
    expect(screen.getByText('Anjali')).toBeVisible();
    expect(screen.queryByRole('button', { name: 'Call' })).toBeNull();
    expect(screen.queryByRole('button', { name: 'Copy Number' })).toBeNull();
  },
);
