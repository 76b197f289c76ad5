/*
 * Tests how raw website rows end up on screen, for chat cards and for the visitor card. Each row
 * first passes through `webCardOf` or `webVisitorOf`, as the components expect cleaned values. The
 * checks therefore cover reading and drawing together.
 */
import { render, screen } from '@testing-library/react-native';
import { serverTime } from '../../foundation/texts/time';
import { WebChatCards } from './WebChatCards';
import { webCardOf, webVisitorOf } from './websiteRecords';
import { WebVisitorCard } from './WebVisitorCard';

const MINUTE_MS = 60_000;

// The website sends numbers and flags as strings.
const item = { id: '1', name: 'Kaju Katli', image: null, in_stock: '1', url: 'https://shop.test/1' };

test('shows all kinds of cards from the website', async () => {
  // The amount is rounded to whole rupees and grouped the Indian way: 250075.50 becomes ₹2,50,076.
  const row = { name: 'Rasgulla', sub: '2 × 500g', tag: 'new', amount: '250075.50' };
  await render(
    <WebChatCards
      cards={[
        { kind: 'products', title: '', items: [{ ...item, price: '480.00', pack: '250g' }] },
        { kind: 'products', title: 'Gift boxes', items: [{ ...item, in_stock: '0' }] },
        { kind: 'list', icon: 'list', title: 'Cart', rows: [row], total: { label: 'Total', amount: 99 } },
        { kind: 'banner', icon: 'gift', text: 'A new kind of card' },
      ].map(webCardOf)}
    />,
  );
  // An empty title gives 'Products shown', a missing price gives '—', and the unknown kind
  // 'banner' is read as a note with its text.
  for (const text of ['Products shown · 1', '₹480 / 250g', '“Gift boxes” · 1', '—', 'A new kind of card'])
    expect(screen.getByText(text)).toBeTruthy();
  for (const text of ['Rasgulla  New', '2 × 500g', '₹2,50,076', '₹99'])
    expect(screen.getByText(text)).toBeTruthy();
  expect(screen.getByRole('link', { name: 'Kaju Katli, out of stock' })).toBeTruthy();
});

// The cases sit at the edges of rounding. 20 seconds round down to 0 minutes and 30 round up to 1;
// 1439 minutes are 23.98 hours, shown as 24; 2159 minutes are just under 1.5 days, shown as 1.
test.each([
  [20, 'just now'],
  [30, '1 min ago'],
  [59 * 60, '59 min ago'],
  [1439 * 60, '24 h ago'],
  [2159 * 60, '1 d ago'],
])('a visitor last seen %p seconds ago was seen "%s"', async (seconds, ago) => {
  const last_seen = new Date(Date.now() - seconds * 1000).toISOString();
  await render(<WebVisitorCard info={webVisitorOf({ last_seen })} />);
  expect(screen.getByText(`Seen ${ago}`)).toBeTruthy();
});

test.each([
  [
    { online: '1', page_views: '1', device: 'mobile', browser: 'other', cart_value: '0.00' },
    ['Website visitor', 'On site now', '1 page', 'mobile', 'City unknown'],
  ],
  [
    {
      customer_name: 'Sunita Sharma',
      last_seen: serverTime(Date.now() - 5 * MINUTE_MS),
      first_seen: serverTime(Date.now() - 90 * MINUTE_MS),
      source: 'Google search',
      online: '0',
      cart_value: '1250.00',
    },
    ['Sunita Sharma', 'Seen 5 min ago', '0 pages · first seen 2 h ago', 'Device unknown', 'Cart ₹1,250'],
  ],
])('shows the details of the visitor %j', async (info, texts) => {
  await render(<WebVisitorCard info={webVisitorOf(info)} />);
  for (const text of texts) expect(screen.getByText(text)).toBeTruthy();
  // Compares as numbers because the text '0.00' is truthy: the first visitor must have no cart
  // row, the second one must.
  expect(screen.queryByText(/^Cart/) !== null).toBe(Number(info.cart_value) > 0);
});
