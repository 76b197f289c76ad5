import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';

/** The phone of the owner, who makes the gift pages. */
const here = phone({ staffId: 1 });
const { press, shows, type } = here;

const PRINTER = { id: 'AA:BB', name: 'Label Printer', serviceUUID: '', charUUID: '', withoutResponse: true };

test('a gift page gets a photo and a video from the phone, prints its stickers and shares its code', async () => {
  here.storage.database
    .prepare('INSERT INTO storage (key, value) VALUES (?, ?)')
    .run('@kvr_label_printer', JSON.stringify(PRINTER));
  await here.restart();
  await press('Open My Account');
  await press('Switch page');
  await press('Gift Wishes');
  await press('New Gift');
  await type('From (Buyer Name)', 'रमेश गुप्ता');
  await type('Boxes', '१२०');
  await press('Add Photos');
  await press('Add Video');
  await shows('Video 95s');
  await press('Create Gift Page');
  await press('Print Stickers');
  const [page] = here.office.shop.gifts.pages;
  assert.deepEqual(
    page!.media.map(({ type }) => type),
    ['image', 'video'],
  );
  assert.match(here.printer.received, new RegExp(`/G/${page!.code}"\\r\\n[^]*PRINT 1,120\\r\\n$`));
  assert.equal(page!.labels_printed, 120);

  await press('Share QR Image');
  await shows('QR ready');
});
