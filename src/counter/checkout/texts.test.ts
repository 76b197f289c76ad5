import { openWhatsApp } from '../../foundation/links/outsideLinks';
import type { SaleResult } from '../../foundation/records/saleRecords';
import { links } from '../../platform/links';
import { billMessage, trackingMessage } from './billTexts';
import { paymentLine } from './receiptTexts';
import { buildUpiUri, getQrImageUrl } from './upiLink';

describe('the bill on WhatsApp', () => {
  const bill = { name: 'Ravi', billNo: 'KVR-12', total: 125000, paid: 125000, due: 0 };

  test('reads as a whole', () => {
    expect(billMessage(bill)).toBe(
      'Namaste Ravi! 🙏\nAapka bill KVR-12: *₹1,25,000*\nPoora payment mil gaya ✅\n\n' +
        'Dhanyavaad! Phir padhariye.\n— Kalvora Dry Fruits & Sweets',
    );
    expect(trackingMessage({ name: 'Guest', orderLabel: 'Order #31', url: 'https://t.example/31' })).toBe(
      'Namaste Guest! 🍬\nAapka Order #31 confirm hai.\n\n🗺️ Live track kijiye (login nahi chahiye):\n' +
        'https://t.example/31\n\n— Kalvora Dry Fruits & Sweets',
    );
  });

  test.each([
    ['Guest', 'Namaste! 🙏'],
    ['guest ', 'Namaste! 🙏'],
    ['Customer 2345', 'Namaste! 🙏'],
    ['Customer 23456', 'Namaste Customer 23456! 🙏'],
    [' रमेश गुप्ता ', 'Namaste रमेश गुप्ता! 🙏'],
  ])('greets "%s"', (name, greeting) => {
    expect(billMessage({ ...bill, name }).split('\n')[0]).toBe(greeting);
  });

  test.each([
    [100, 99.5, 0.5, 'Poora payment mil gaya ✅'],
    [100, 99.49, 0.51, 'Mila ₹99 · Baaki ₹1'],
    [249.5, 0, 249.5, 'Mila ₹0 · Baaki ₹250'],
  ])('of ₹%s with ₹%s paid', (total, paid, due, line) => {
    expect(billMessage({ ...bill, total, paid, due }).split('\n')[2]).toBe(line);
  });

  test.each([
    ['+91 98200-12345', /\/send\?phone=919820012345&text=Poora%20mila%0A%E2%82%B95$/],
    ['098200 12345', /\/send\?phone=919820012345&text=/],
    ['12345', /\/send\?text=/],
  ])('opens the chat of %s', async (mobile, address) => {
    jest.spyOn(links, 'canOpen').mockResolvedValue(false);
    const open = jest.spyOn(links, 'open').mockResolvedValue();
    await openWhatsApp(mobile, 'Poora mila\n₹5');
    expect(open).toHaveBeenCalledWith(expect.stringMatching(address));
  });
});

test.each<[string, Partial<SaleResult>, string]>([
  ['cash', {}, 'Cash · Poora mila'],
  ['earlier dues paid as well', { payment_method: 'upi', total_collected: 150 }, 'UPI · Poora mila'],
  ['forty paise short', { total_collected: 99.6 }, 'Cash · Poora mila'],
  ['sixty paise short', { total_collected: 99.4 }, 'Mila ₹99.4 · Udhaar ₹0.6'],
  ['credit with a part paid', { payment_method: 'udhaar', total_collected: 40 }, 'Mila ₹40 · Udhaar ₹60'],
  ['nothing received', { total_collected: 0 }, 'Udhaar ₹100'],
  ['an advance that pays it', { total_collected: 30, previous_due: -90 }, 'Advance se ₹70 · Poora mila'],
  [
    'an advance that pays a part',
    { total_collected: 30, previous_due: -20 },
    'Advance se ₹20 · Mila ₹30 · Udhaar ₹50',
  ],
  [
    'a booking with an advance',
    { is_order: true, payment_method: 'cod', total_collected: 30, new_balance: 70 },
    '₹70 delivery / pickup pe lena hai',
  ],
  [
    'an order paid on delivery',
    { is_order: true, payment_method: 'cod', total_collected: 0, new_balance: 0 },
    '₹100 delivery / pickup pe lena hai',
  ],
])('the success card on %s', (_case, sale, line) => {
  const paid = { payment_method: 'cash', total_amount: 100, total_collected: 100, previous_due: 0 };
  expect(paymentLine({ ...paid, ...sale } as SaleResult)).toBe(line);
});

test.each<[Parameters<typeof buildUpiUri>, string]>([
  [['counter@bank'], 'pa=counter@bank&pn=Kalvora%20Dry%20Fruits%20%26%20Sweets&cu=INR'],
  [[' counter@bank ', ' Shop ', 1250], 'pa=counter@bank&pn=Shop&am=1250.00&cu=INR'],
  [['a@b', '', 99.5], 'pa=a@b&am=99.50&cu=INR'],
  [['a@b', ' ', -5], 'pa=a@b&pn=&cu=INR'],
])('the UPI link of %j', (given, query) => {
  expect(buildUpiUri(...given)).toBe(`upi://pay?${query}`);
});

test('the URL of the QR picture contains the link unchanged', () => {
  const link = buildUpiUri('a@b', 'Dry & Sweet', 5);
  const { pathname, searchParams } = new URL(getQrImageUrl(link, 380));
  expect(pathname).toBe('/v1/create-qr-code/');
  expect(Object.fromEntries(searchParams)).toEqual({ size: '380x380', margin: '1', data: link });
});
