import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';

/** The phone of the owner, who manages the web store's pictures. */
const here = phone({ staffId: 1 });
const { press, shows } = here;

test('a photo is uploaded from the phone’s storage, with its real type and a safe name', async () => {
  await press('Open My Account');
  await press('Switch page');
  await press('Media');
  await press('Add photos');
  await press('Choose from Gallery / Files');
  await shows('Uploaded 1 photo!');
  const { title, content } = here.office.shop.media[0]!;
  assert.deepEqual(
    [title, content?.type, Buffer.from(content?.bytes ?? []).toString()],
    ['2.webp', 'image/jpeg', 'a photo'],
  );
  const left = [...here.storage.files.keys()].filter((name) => name.includes('/uploads/'));
  assert.deepEqual(left, []);
});
