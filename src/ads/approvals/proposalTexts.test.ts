import { serverTime } from '../../foundation/texts/time';
import type { AdProposal } from './approvalsClient';
import { expiryLabel, proposalKindLabel, publishQuestion, urlHost } from './proposalTexts';

const proposal = { subject: 'Rakhi Hampers', perDay: 250, dailyBudget: 0 } as AdProposal;

test.each([
  ['new_campaign', 'New Ad', '₹250 per day — about ₹7,500 over 30 days.\n\nIt goes live on Meta now.'],
  ['budget_raise', 'Budget Increase', 'Budget changes to ₹0 per day.'],
  ['resume', 'Restart Ad', 'Budget changes to ₹0 per day.'],
  ['new_picture', 'New Creative', 'Budget changes to ₹0 per day.'],
])('asks before a %s costs money', (kind, label, effect) => {
  expect(proposalKindLabel({ kind })).toBe(label);
  expect(publishQuestion({ ...proposal, kind })).toBe(`Rakhi Hampers\n\n${effect}`);
});

test.each([
  [90, 'Expires in 1 hours — prices and stock move.'],
  [30, 'Expiring now.'],
  [-600, 'Expiring now.'],
])('%i minutes before it lapses', (minutes, label) => {
  const now = Date.parse('2026-10-01T12:00:00Z');
  expect(expiryLabel({ expiresAt: serverTime(now + minutes * 60_000) }, now)).toBe(label);
  expect(expiryLabel({ expiresAt: 'soon' }, now)).toBe('Expiring now.');
});

test('shows the host of the page that an ad opens', () => {
  expect(urlHost('https://www.example.com/product/7')).toBe('www.example.com');
});
