import { readLabel } from '../../../tests/readLabel';
import { keepToken } from '../../foundation/session/token';
import { demoPrinters } from '../../platform/bluetooth.web';
import { connectPrinter, forgetPrinter } from '../../printing/labelPrinter';
import { printBagSticker, stickerTspl } from './bagSticker';

const ROLL = { gapMm: 2, density: 8 };

const jobOf = (...how: Parameters<typeof stickerTspl>): string[] =>
  String.fromCharCode(...stickerTspl(...how)).split('\r\n');

test('the sticker of an order without a barcode shows the order number', () => {
  expect(jobOf(482, '', ROLL)).toEqual([
    'SIZE 50 mm,25 mm',
    'GAP 2 mm,0 mm',
    'DIRECTION 1,0',
    'REFERENCE 0,0',
    'SHIFT 0',
    'DENSITY 8',
    'SPEED 3',
    'CLS',
    'BARCODE 132,14,"128",112,0,0,2,2,"482"',
    'TEXT 136,140,"3",0,2,2,"#482"',
    'PRINT 1,1',
    '',
  ]);
});

test.each([
  ['the widest with thick bars', 'A'.repeat(14), '11,14,"128",112,0,0,2,2,"AAAAAAAAAAAAAA"'],
  ['thin bars', 'A'.repeat(15), '100,14,"128",112,0,0,1,1,"AAAAAAAAAAAAAAA"'],
  ['too long for the label', 'A'.repeat(33), '154,14,"128",112,0,0,2,2,"7"'],
  ['the end of the text and a command', '7"\r\nPRINT 99,1', '154,14,"128",112,0,0,2,2,"7"'],
  ['no code of letters', 'कोड', '154,14,"128",112,0,0,2,2,"7"'],
])('encodes a code that is %s', (_, code, barcode) => {
  expect(jobOf(7, code, ROLL)[8]).toBe(`BARCODE ${barcode}`);
});

test.each([
  [{ gapMm: 12, density: 7.5 }, 'GAP 10 mm,0 mm', 'DENSITY 8'],
  [{ gapMm: -1, density: 20 }, 'GAP 0 mm,0 mm', 'DENSITY 15'],
])('a roll of %j', (roll, ...lines) => {
  expect(jobOf(7, '', roll)).toEqual(expect.arrayContaining(lines));
});

describe('printing', () => {
  const order = { id: 7190, barcode: 'KVR7190' };
  const { counter } = demoPrinters;

  beforeEach(async () => {
    await keepToken(office.tokenFor(4));
    await forgetPrinter();
    counter.switchOn();
    counter.labels = [];
  });

  test('counts the sticker, and succeeds even if the count could not be sent', async () => {
    await connectPrinter({ id: 'counter', name: 'Counter' });
    expect(await printBagSticker(order)).toEqual({ ok: true, count: 1 });
    expect(await printBagSticker(order)).toEqual({ ok: true, count: 2 });
    office.faults.add({ kind: 'drop', times: 1 });
    expect(await printBagSticker(order)).toEqual({ ok: true, count: 1 });
    expect(counter.labels.map(readLabel)).toEqual(['KVR7190', 'KVR7190', 'KVR7190']);
  });

  test('says what is wrong with the printer, and does not count the sticker', async () => {
    expect(await printBagSticker(order)).toEqual({
      ok: false,
      reason: 'Label printer juda nahi hai — Labels page se pair karo.',
    });
    await connectPrinter({ id: 'counter', name: 'Counter' });
    counter.bytesUntilBreak = 100;
    expect(await printBagSticker(order)).toEqual({ ok: false, reason: 'Sticker print nahi hua.' });
    counter.switchOff();
    const notReached = { ok: false, reason: 'Printer se connect nahi hua — printer on hai?' };
    expect(await printBagSticker(order)).toEqual(notReached);
    expect(office.shop.orders.find(({ id }) => id === 7190)?.sticker_prints).toBe(0);
  });
});
