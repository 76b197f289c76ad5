import type { Fault } from '../../backoffice/faults.ts';
import { isNetworkError } from '../foundation/requests/failures';
import { getToken, keepToken } from '../foundation/session/token';
import { fetchOnlinePayments, refundViaCashfree } from './onlinePayments/onlinePaymentsClient';
import { fetchSubscriptionRows } from './subscriptions/subscriptionsClient';

beforeEach(() => keepToken(office.tokenFor(1)));

const NO_PAYMENTS = 'You do not have access to Online Payments. Ask the owner to enable it for your role.';
const NO_PLANS = 'You do not have access to Subscriptions. Ask the owner to enable it for your role.';
const refuse = (status: number, error: string): Fault => ({ kind: 'refuse', status, error });

test.each<[string, () => Promise<unknown>, Fault, string]>([
  ['a lapsed sign-in’s status', fetchOnlinePayments, refuse(401, 'Please sign in again.'), NO_PAYMENTS],
  ['a missing right', fetchOnlinePayments, refuse(403, 'No PERMISSION'), NO_PAYMENTS],
  [
    'another reason',
    () => refundViaCashfree(1),
    refuse(403, 'Only the owner refunds.'),
    'Only the owner refunds.',
  ],
  ['a denial without JSON', fetchOnlinePayments, { kind: 'text', status: 403 }, NO_PAYMENTS],
  ['any denial of the plans', fetchSubscriptionRows, refuse(403, 'Only the owner.'), NO_PLANS],
  ['a page instead of JSON', fetchSubscriptionRows, { kind: 'text', status: 500 }, 'Server error (500)'],
  ['a refusal without words', fetchSubscriptionRows, refuse(200, ''), 'Request failed'],
  ['an error alone', fetchSubscriptionRows, { kind: 'text', text: '{"error":"Try later."}' }, 'Try later.'],
  [
    'a failed refund',
    () => refundViaCashfree(1),
    { kind: 'text', text: '{"error":"No money."}' },
    'No money.',
  ],
  ['no list', fetchSubscriptionRows, { kind: 'text', text: '{"data":7}' }, 'The back office sent no list.'],
])('%s is reported with the right message and does not sign out', async (_name, ask, fault, message) => {
  office.faults.add({ ...fault, times: 1 });
  await expect(ask()).rejects.toThrow(message);
  await new Promise((resolve) => setImmediate(resolve));
  expect(await getToken()).not.toBeNull();
});

test('a response may omit "success", and a gateway error counts as a lost connection', async () => {
  office.faults.add({ kind: 'text', text: '{"data":[]}', times: 1 });
  expect(await fetchSubscriptionRows()).toMatchObject({ data: [], fromCache: false });
  office.faults.add({ kind: 'text', status: 503 });
  const error: unknown = await refundViaCashfree(1).catch((thrown: unknown) => thrown);
  expect(isNetworkError(error)).toBe(true);
});
