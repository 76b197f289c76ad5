import { buyerMessage, percentOf } from './giftTexts';

test('the message to the buyer has the links to see and to edit the page', () => {
  const gift = { buyer: 'Anand Kulkarni', mobile: '9820055101', slug: 'anand-k7m2qx' };
  expect(buyerMessage(gift).split('\n')).toEqual([
    'Namaste Anand ji 🙏',
    '',
    'Your Diwali gift page is ready — every box carries a QR that opens it.',
    '',
    `See your page: ${office.url}/gift/anand-k7m2qx`,
    '',
    `Add your photos or a video, or change the message: ${office.url}/gm/anand-k7m2qx`,
    '(Log in with this number — ••••5101)',
    '',
    '- Kalvora Dry Fruits & Sweets',
  ]);
  expect(buyerMessage({ ...gift, mobile: '' })).toContain('(Log in with this number — your mobile)');
});

test.each([
  [3, 0, 0],
  [1, 3, 33],
  [1, 8, 13],
  [5, 4, 125],
])('%d of %d are %d%%', (part, all, percent) => expect(percentOf(part, all)).toBe(percent));
