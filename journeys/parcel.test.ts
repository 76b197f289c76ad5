import assert from 'node:assert/strict';
import { test } from 'node:test';
import { readLabel } from '../tests/readLabel.ts';
import { phone } from './phone.ts';
import { printedLabels } from './printedLabels.ts';

const counter = phone({ staffId: 3 });
const { press, shows, type } = counter;

test('a customer shares her location, and the code on the courier label leads there', async () => {
  const receiver = counter.office.shop.customers.find(({ name }) => name === 'Usha Menon')!;
  const { lat, lng } = receiver;
  await press('Open My Account');
  await press(/^Shipping Label/);
  await type('Find in CRM by name or mobile', 'Usha');
  await press('Usha Menon');
  await press('Clear location');
  await press('Ask on WhatsApp');
  // The customer takes a moment to answer.
  await shows('Usha Menon shared their location on WhatsApp.');
  await press('OK');

  await type('Cash on delivery', '1450');
  await press('No label printer paired (pair on the Labels page)');
  await press('Scan for printers');
  await press('Connect Counter Label Printer');
  await shows('Connected');
  await press('Close');
  await press('Print label');
  await shows('Label for Usha Menon printed');
  const [picture = ''] = await printedLabels(counter.page);
  assert.match(decodeURIComponent(readLabel({ picture })), new RegExp(`destination=${lat},${lng}$`));
});
