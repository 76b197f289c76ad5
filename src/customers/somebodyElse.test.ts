import { isSomebodyElse, type Person } from './somebodyElse';

const asha: Person = { id: 5, mobile: '98200 11111', name: 'Asha Rao', address: '4, Aundh Road' };
const typed: Person = { ...asha, id: undefined };
const stranger: Person = { name: 'Vikram Shah', address: '12, College Road' };

test.each<[string, Person, Person, boolean]>([
  ['another record', asha, { ...asha, id: 6 }, true],
  ['their record, with all else corrected in it', asha, { ...stranger, mobile: '9850022222', id: 5 }, false],
  ['another number', { mobile: '9820011111' }, { mobile: '9850022222' }, true],
  ['the same number, written otherwise', { mobile: '+91 9820011111' }, asha, false],
  ['a number that is being typed', asha, { ...typed, mobile: '98500' }, false],
  ['one digit corrected', asha, { ...typed, mobile: '9820011112' }, false],
  ['a brother in the same house', typed, { ...typed, mobile: '9850022222', name: 'Ravi Rao' }, true],
  ['somebody of the same name', typed, { ...typed, mobile: '9850022222', address: 'Nashik' }, true],
  ['another name and house without a number', typed, stranger, true],
  ['a name corrected', stranger, { ...stranger, name: 'Vikram Shah ' }, false],
  ['a house corrected', stranger, { ...stranger, address: '12 A, College Road' }, false],
  ['nobody known before', {}, asha, false],
])('%s', (_, before, now, expected) => expect(isSomebodyElse(before, now)).toBe(expected));
