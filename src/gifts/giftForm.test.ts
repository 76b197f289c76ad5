import { giftFormValues, parseGiftForm } from './giftForm';

const form = { ...giftFormValues(), buyer: 'Anand Kulkarni' };

test.each([
  [{ buyer: '  ' }, 'Enter who the gift is from.'],
  [{ mobile: '98200 5510' }, 'Enter a 10-digit mobile number.'],
  // Eleven digits: taking the last ten would give another person's number.
  [{ mobile: '98200551011' }, 'Enter a 10-digit mobile number.'],
])('%j: %s', (typed, problem) => expect(parseGiftForm({ ...form, ...typed })).toBe(problem));

test.each([
  [{ mobile: '+91 98200 55101' }, { mobile: '9820055101' }],
  [{ mobile: '  ' }, { mobile: '' }],
  [{ boxes: '' }, { boxes: 0 }],
  [{ boxes: '1250' }, { boxes: 1250 }],
])('%j is read as %j', (typed, input) => expect(parseGiftForm({ ...form, ...typed })).toMatchObject(input));
