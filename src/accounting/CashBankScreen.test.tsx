import { act, render, screen } from '@testing-library/react-native';
import { receive } from '../../backoffice/sales.ts';
import { settle } from '../../tests/settle';
import { rupees } from '../foundation/texts/amounts';
import { keepToken } from '../foundation/session/token';
import { fetchCashBankSummary } from './accountsClient';
import { CashBankScreen } from './CashBankScreen';

test('what is taken while somebody counts the drawer beside the page is on it within a minute', async () => {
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
