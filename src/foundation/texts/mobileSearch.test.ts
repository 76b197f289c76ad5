import { backOfficeSearchText, mobileIncludesAny, mobileSearchDigits } from './mobileSearch';

test.each([
  '98220 12345',
  '+91 98220 12345',
  '919822012345',
  '09822012345',
  '0091 98220 12345',
  '(98220) 12345',
  // As copied from a chat, with invisible marks around it.
  '\u202a+91 98220 12345\u202c',
  '९८२२०१२३४५',
  '+91 982',
  '098220',
  '01234',
])('%p finds a customer, however their number is stored', (typed) => {
  for (const mobile of ['9822012345', '+91 98220-12345', '09822012345'])
    expect(mobileIncludesAny(mobile, mobileSearchDigits(typed))).toBe(true);
  expect(mobileIncludesAny('9811122233', mobileSearchDigits(typed))).toBe(false);
});

test('a text with letters is not searched for in mobile numbers', () => {
  expect(['Shop 24', '', '-'].map(mobileSearchDigits)).toEqual([[], [], []]);
  expect(mobileIncludesAny('+971 50 123 4567', mobileSearchDigits('+971 50'))).toBe(true);
});

test('the back office gets plain digits, and names as typed', () => {
  expect(['+91 98220 12345', '098220 12345', ' 24-7 ', 'Sharma 9'].map(backOfficeSearchText)).toEqual([
    '9822012345',
    '9822012345',
    '24-7',
    'Sharma 9',
  ]);
});
