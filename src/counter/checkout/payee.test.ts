import type { CatalogBank } from '../../foundation/records/catalogRecords';
import { payableBanks, preselectedBank, upiPayee } from './payee';

const bank = (id: number, upi_id: string, show_qr: boolean): CatalogBank => ({
  id,
  bank_name: `Bank ${id}`,
  account_no: '',
  upi_id,
  show_qr,
});
const without = bank(1, '', true);
const hidden = bank(2, 'b@upi', false);
const shown = bank(3, 'c@upi', true);

test('the preselected bank account can be paid into', () => {
  expect(
    [[without, hidden, shown], [without, hidden], [without], []].map((banks) => preselectedBank(banks)),
  ).toEqual([shown, hidden, without, undefined]);
});

test('a bank account without a UPI id is not named as the payee', () => {
  expect(upiPayee(shown, 'shop@upi')).toEqual({ upiId: 'c@upi', name: 'Bank 3' });
  expect(upiPayee(without, 'shop@upi')).toEqual({ upiId: 'shop@upi', name: 'UPI Payment' });
  expect(upiPayee(without, '').upiId).toBe('');
});

test('offers accounts with a UPI id, or all of them if the shop has a fallback id', () => {
  const banks = [without, hidden, shown];
  expect(payableBanks(banks, '')).toEqual([hidden, shown]);
  expect(payableBanks(banks, 'shop@upi')).toEqual(banks);
});
