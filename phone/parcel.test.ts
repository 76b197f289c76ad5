import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';

const here = phone({ staffId: 3 });
const { press, shows, type } = here;

test('a parcel label is printed with the location from a copied link', async () => {
  await press('Open My Account');
  await press(/^Shipping Label/);
  await type('Find in CRM by name or mobile', 'Usha');
  await press('Usha Menon');
  await press('Paste link');
  await press('Use location');
  await shows(/^18\.51234, 73\.81234/);
  await press('No label printer paired (pair on the Labels page)');
  await press('Scan for printers');
  await press(/^Connect /);
  await press('Close');
  await press('Print label');
  await shows('Label for Usha Menon printed');
  assert.match(here.printer.received, /^SIZE 100 mm,150 mm\r\n[^]*BITMAP 0,0,100,1200,0,[^]*PRINT 1,1\r\n$/);
});
