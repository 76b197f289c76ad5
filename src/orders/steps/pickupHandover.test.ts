import { alertNow, answerAlert } from '../../../tests/alertNow';
import { fetchPosCatalog } from '../../catalogue/catalogue';
import type { Row } from '../../foundation/records/rows';
import { keepToken } from '../../foundation/session/token';
import { serverTime } from '../../foundation/texts/time';
import { mapOrderRow } from '../../foundation/records/orderRecords';
import type { PickupCollection } from './orderSteps';
import { askPickupHandover, pickupNotCollected } from './pickupHandover';

/** Asks about an order and presses a button of the answer; hands back the question and what came of it. */
async function ask(row: Row, answer: string): Promise<[question: string, how: PickupCollection]> {
  const how = new Promise<PickupCollection>((resolve) => askPickupHandover(mapOrderRow(row), resolve));
  const question = alertNow().title;
  answerAlert(answer);
  return [question, await how];
}

test('money by UPI goes to the account of the counter’s code, as far as that is known', async () => {
  const order = { id: 7, total_amount: 145_000 };
  jest.spyOn(console, 'warn').mockImplementation();
  expect(await ask(order, 'UPI')).toEqual(['#7 — ₹1,45,000 lena hai', { via: 'upi' }]);
  await keepToken(office.tokenFor(3));
  const { banks } = await fetchPosCatalog(true);
  const bankAccountId = banks.find(({ show_qr }) => show_qr)!.id;
  expect(await ask(order, 'UPI')).toEqual([expect.any(String), { via: 'upi', bankAccountId }]);
});

test.each<[Row, string, string]>([
  [{ payment_status: 'paid', payment_mode: 'COD' }, 'Haan, de diya', '#7 — customer ko de diya?'],
  [{ payment_mode: 'PARTIAL', advance_amount: 99.5 }, 'Haan, de diya', '#7 — customer ko de diya?'],
  [{ payment_mode: 'PARTIAL', advance_amount: 99.4 }, 'Cash', '#7 — ₹1 lena hai'],
  [{ payment_mode: 'ONLINE', payment_status: 'failed' }, 'Cash', '#7 — ₹100 lena hai'],
])('%j is answered by "%s"', async (row, answer, question) => {
  const [asked, { via }] = await ask({ id: 7, total_amount: 100, ...row }, answer);
  expect([asked, via]).toEqual([question, answer === 'Cash' ? 'cash' : 'paid']);
});

const DAY_MS = 86_400_000;
const yesterday = serverTime(Date.now() - DAY_MS);
const waiting = { order_type: 'pickup', status: 'ready', packed_at: yesterday } as const;

test.each([
  [waiting, true],
  [{ ...waiting, packed_at: serverTime() }, false],
  [{ ...waiting, packed_at: 'soon' }, false],
  [{ ...waiting, packed_at: undefined }, false],
  [{ ...waiting, status: 'delivered' as const }, false],
  [{ ...waiting, order_type: 'delivery' as const }, false],
])('%j stands there since an earlier day: %p', (order, isSo) => {
  expect(pickupNotCollected(order)).toBe(isSo);
});
