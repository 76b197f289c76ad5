import { waitFor } from '@testing-library/react-native';
import { knownCustomers } from '../customers/knownCustomers';
import { keepToken } from '../foundation/session/token';
import { syncCustomersCache } from '../customers/customers';
import { PAYMENTS_IN } from './paymentSides';

test('the counter without a connection asks again for dues whose receipt was deleted', async () => {
  await keepToken(office.tokenFor(1));
  await syncCustomersCache();
  const party = (await PAYMENTS_IN.readChoices()).parties.find(({ balance }) => balance > 500)!;
  const owed = async () => (await knownCustomers.withMobile(party.mobile))?.credit_balance;
  await PAYMENTS_IN.save({
    party,
    amount: 400,
    discount: 50,
    mode: 'Cash',
    bankId: 0,
    note: '',
    refNo: '',
    allocations: [],
  });
  await waitFor(async () => expect(await owed()).toBe(party.balance - 450));

  await PAYMENTS_IN.remove(office.shop.receipts.at(-1)!.id);
  await waitFor(async () => expect(await owed()).toBe(party.balance));
});
