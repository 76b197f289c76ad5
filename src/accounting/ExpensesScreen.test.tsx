import { fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { press, type } from '../../tests/fingers';
import { settle } from '../../tests/settle';
import { GlobalCustomAlertHost } from '../foundation/alerts/GlobalCustomAlertHost';
import { installGlobalAlertInterceptor } from '../foundation/alerts/alertStore';
import { netStatus } from '../foundation/requests/netStatus';
import { keepToken } from '../foundation/session/token';
import { fetchCashBankSummary } from './accountsClient';
import { ExpensesScreen } from './ExpensesScreen';

const cash = async () => (await fetchCashBankSummary()).cash;
const saved = () => office.requests.filter((path) => path.endsWith('/expenses/save')).length;

async function open(): Promise<void> {
  await render(
    <>
      <ExpensesScreen active onBack={jest.fn()} />
      <GlobalCustomAlertHost />
    </>,
  );
  await screen.findByRole('button', { name: /Delivery scooter.*₹940/ });
}

beforeAll(installGlobalAlertInterceptor);
beforeEach(async () => {
  netStatus.markOnline();
  await keepToken(office.tokenFor(1));
});

test('retrying an expense whose response was lost books it once and creates its category once', async () => {
  const before = await cash();
  await open();
  await press(/New$/);
  await press('Save Expense');
  expect(await screen.findByText('Enter the amount paid.')).toBeVisible();
  await press('OK');

  await type('Amount', '1,250.50');
  await press(/^Category/);
  await press('+ New Category');
  await press('Save Expense');
  expect(await screen.findByText('Type the new category name')).toBeVisible();
  await press('OK');
  await type('New Category Name', ' Sound System ');
  office.faults.add({ on: '/expenses/save', kind: 'lose', times: 1 });
  office.faults.add({ on: /\/expenses$/, kind: 'drop', after: 1, times: 1 });
  await press('Save Expense');
  expect(await screen.findByText(/Look at the list before you press again/)).toBeVisible();
  await settle();
  await press('OK');
  // A lost response from accounting must not mark the phone as offline.
  expect(netStatus.isOnline()).toBe(true);
  expect(screen.getByRole('button', { name: 'Category: Sound System' })).toBeVisible();

  await press('Save Expense');
  expect(await screen.findByText('EXP-3001 · ₹1,250.5')).toBeVisible();
  await settle();
  expect(saved()).toBe(1);
  expect(office.shop.books.categories.filter(({ name }) => name === 'Sound System')).toHaveLength(1);
  expect(await cash()).toBe(before - 1250.5);

  // Deleting the expense puts the money back into the drawer.
  await press('OK');
  await fireEvent(screen.getByRole('button', { name: /^Sound System/ }), 'longPress');
  await press('Delete');
  await waitFor(() => expect(screen.queryByRole('button', { name: /^Sound System/ })).toBeNull());
  expect(await cash()).toBe(before);
});

test('the list shows only the latest filter, and a failed load does not look like an empty list', async () => {
  await open();
  const answer = office.faults.hold('/purchases/expenses', 1);
  const before = office.requests.length;
  await press('All');
  await waitFor(() => expect(office.requests).toHaveLength(before + 1));
  await press('Today');
  expect(await screen.findByText('₹1,280')).toBeVisible();
  await settle(answer);
  expect(screen.getByText('₹1,280')).toBeVisible();

  office.faults.add({ on: '/purchases/expenses', kind: 'text' });
  await press('7 Days');
  expect(await screen.findByText('Could not load expenses')).toBeVisible();
  expect(screen.queryByText('₹1,280')).toBeNull();
  office.faults.clear();
  await press('Retry');
  expect(await screen.findByRole('button', { name: /Electricity/ })).toBeVisible();

  const asked = office.requests.length;
  for (const text of ['p', 'pe', 'pet']) await type('Search note or category', text);
  await waitFor(() => expect(screen.queryByRole('button', { name: /Electricity/ })).toBeNull());
  expect(office.requests.slice(asked)).toEqual(['/api/v1/purchases/expenses']);
});
