import { act, render, screen } from '@testing-library/react-native';
import { receive } from '../../backoffice/sales.ts';
import { press, type } from '../../tests/fingers';
import { settle } from '../../tests/settle';
import { rupees } from '../foundation/texts/amounts';
import { keepToken } from '../foundation/session/token';
import { fetchCashBankSummary } from './accountsClient';
import { CashBankScreen } from './CashBankScreen';

test('a payment received while the page is open shows in the balances within a minute', async () => {
  await keepToken(office.tokenFor(1));
  const { cash } = await fetchCashBankSummary();
  jest.useFakeTimers({ advanceTimers: true });
  await settle(() => render(<CashBankScreen active onBack={jest.fn()} />));
  expect(screen.getAllByText(rupees(cash))).not.toHaveLength(0);
  receive(office.shop, office.shop.orders[0]!, { amount: 500, mode: 'Cash', account: 1, note: '' });
  await settle(() => act(() => jest.advanceTimersByTimeAsync(60_000)));
  jest.useRealTimers();
  expect((await screen.findAllByText(rupees(cash + 500))).length).toBeGreaterThan(0);
});

test('a transfer form that is closed and reopened keeps the chosen accounts and the amount', async () => {
  await keepToken(office.tokenFor(1));
  const open = async (): Promise<void> => {
    await settle(() => render(<CashBankScreen active onBack={jest.fn()} />));
    await press('Transfer');
  };
  const before = await fetchCashBankSummary();
  await open();
  await press(/^From: /);
  await press(/^Nashik Road/);
  await press(/^To: /);
  await press(/^Cash In Hand/);
  await type('Amount', '5000');
  await press('Close');
  await screen.unmount();
  await open();
  await settle(() => press('Transfer'));
  const after = await fetchCashBankSummary();
  const moved = after.banks.map(({ balance }, nth) => balance - before.banks[nth]!.balance);
  expect([after.cash - before.cash, ...moved]).toEqual([5000, 0, -5000, 0]);
});
