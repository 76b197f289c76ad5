/*
 * Checks the names given to saved and shown files, and the photo zoom's taps and finger movements,
 * using plain objects and made-up times.
 */
import { mediaFileName, savedFileName } from './mediaPreview';
import { createPhotoZoom } from './photoZoom';

const item = (fileName: string, url = '') => ({ type: 'document', fileName, url });

// In the last row, 70 characters of the stem are kept and the extension is added after the cut.
test.each([
  [item('Diwali rates.pdf'), 'Diwali rates.pdf'],
  [item('', 'https://shop.in/wa-media/8877?salesman_id=1'), '8877'],
  [item('', 'https://shop.in/'), 'file'],
  [item('../../databases/bills.db'), 'bills.db'],
  [item('C:\\bills\\..'), 'file'],
  [item('Kal ka\nhisaab  dekh lena'), 'Kal ka hisaab dekh lena'],
  [item(`${'हिसाब '.repeat(30)}.pdf`), `${'हिसाब '.repeat(30).slice(0, 70)}.pdf`],
])('%j is saved as %j', (media, name) => {
  expect(savedFileName(media)).toBe(name);
});

test('a file is shown under the name that its message gives', () => {
  expect(mediaFileName(item('a/b.pdf', 'https://shop.in/c.pdf'))).toBe('a/b.pdf');
});

const finger = (pageX: number, pageY = 0) => ({ pageX, pageY });

test('a double tap zooms in and out, and a third quick tap counts as a first one', () => {
  const zoom = createPhotoZoom();
  // The gaps of 300 and 319 count as double taps and 600 does not. The tap at 400 finds no
  // partner, because the one at 300 was used up.
  const taps = [0, 300, 400, 1000, 1319].map((at) => zoom.start(at)?.scale);
  expect(taps).toEqual([undefined, 2.5, undefined, undefined, 1]);
});

test('two fingers zoom from wherever the second one comes down, and an enlarged photo follows one finger', () => {
  const zoom = createPhotoZoom();
  zoom.start(0);
  expect(zoom.move([finger(0)])).toEqual({ scale: 1, x: 0, y: 0 });
  // One finger does not move a photo that is not enlarged.
  expect(zoom.move([finger(50)])).toEqual({ scale: 1, x: 0, y: 0 });
  // Sets the starting distance of 100, so 200 means scale 2.
  zoom.move([finger(50), finger(150)]);
  expect(zoom.move([finger(0), finger(200)]).scale).toBe(2);
  // 9000 would give 90, but the limit is 5.
  expect(zoom.move([finger(0), finger(9000)]).scale).toBe(5);
  expect(zoom.move([finger(0), finger(200)]).scale).toBe(2);
  // The second finger is lifted.
  expect(zoom.move([finger(200)])).toEqual({ scale: 2, x: 0, y: 0 });
  // The finger moved by 60 and 40, halved by scale 2.
  expect(zoom.move([finger(260, 40)])).toEqual({ scale: 2, x: 30, y: 20 });
  expect(zoom.end()).toBeUndefined();

  zoom.start(1000);
  zoom.move([finger(0), finger(100)]);
  // Shrinking stops at 0.8, and letting go restores the whole photo.
  expect(zoom.move([finger(0), finger(1)]).scale).toBe(0.8);
  expect(zoom.end()).toEqual({ scale: 1, x: 0, y: 0 });
});
