import { readLabel } from '../../tests/readLabel';
import { tsplReader } from '../platform/demoPrinter/tsplReader';
import { giftStickerJob, limitStickerCopies } from './giftSticker';

const ROLL = { gapMm: 2.5, density: 8 };

test('the QR code on every sticker opens the gift page', () => {
  const job = giftStickerJob('k7m2qx', 120, ROLL);
  const site = office.url.toUpperCase();
  expect(String.fromCharCode(...job).split('\r\n')).toEqual([
    'SIZE 50 mm,25 mm',
    'GAP 2.5 mm,0 mm',
    'DIRECTION 1,0',
    'REFERENCE 0,0',
    'SHIFT 0',
    'DENSITY 8',
    'SPEED 3',
    'CLS',
    `QRCODE 18,27,M,5,A,0,"${site}/G/K7M2QX"`,
    'TEXT 178,24,"3",0,1,1,"HAPPY DIWALI"',
    'BAR 178,54,206,2',
    'TEXT 178,66,"2",0,1,1,"A gift for you"',
    'TEXT 178,96,"2",0,1,1,"Scan to open"',
    'TEXT 178,120,"2",0,1,1,"your wishes"',
    'TEXT 178,162,"1",0,1,1,"Kalvora Dry Fruits"',
    'PRINT 1,120',
    '',
  ]);
  const onLabel = jest.fn();
  tsplReader(onLabel)(job);
  expect(onLabel.mock.calls.map(([label]) => readLabel(label))).toEqual([`${site}/G/K7M2QX`]);
});

test.each(['K7"\r\nPRINT 99,1', 'K7\n', 'उपहार', ''])('the code %j never reaches the printer', (code) => {
  expect(() => giftStickerJob(code, 1, ROLL)).toThrow('The code of this gift page cannot be printed.');
});

test.each([
  [0, 1],
  [75, 75],
  [999, 500],
])('%d wanted copies print %d', (wanted, copies) => expect(limitStickerCopies(wanted)).toBe(copies));
