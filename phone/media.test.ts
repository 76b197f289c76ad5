import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';

/** Meera keeps the store's pictures. */
const here = phone({ staffId: 1 });
const { press, shows } = here;

test('a photo goes up straight from the phone’s storage, as what it is and under a name that leads nowhere', async () => {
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
