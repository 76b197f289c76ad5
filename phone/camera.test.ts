/*
 * Runs one scenario for each place that takes a photo: walk to the camera button, let the phone
 * end the app there, start it again and accept the photo that it offers. The case's own check then
 * proves that the photo reached its destination, and a second restart proves that it is not
 * offered twice.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { phone, type Phone } from './phone.ts';

type Case = {
  staffId: number;
  /** The buttons that open the page, if its code is only loaded then. */
  page?: (string | RegExp)[];
  /** The buttons to press on the page. The last one opens the camera. */
  ways: (string | RegExp)[];
  /**
   * Awaited, with its result ignored, so a check has to throw or reject to fail the test.
   */
  isUsed: (here: Phone) => unknown;
};

const assertPackedWithPhoto =
  (id: number) =>
  ({ office }: Phone): void => {
    const order = office.shop.orders.find((one) => one.id === id)!;
    assert.equal(order.status, 'ready');
    assert.ok(order.packing_photo_url);
  };

const CASES: Record<string, Case> = {
  'the paper slip': {
    staffId: 3,
    ways: ['Scan a paper order slip into this bill'],
    isUsed: ({ shows }) => shows('2 item cart mein'),
  },
  'the packed bag of order #7193': {
    staffId: 4,
    ways: ['Sab Orders', /^Open #7193,/, 'Mark Ready & Packed 📦', '📸 Take Photo'],
    isUsed: assertPackedWithPhoto(7193),
  },
  'the packed bag of order #7194': {
    staffId: 4,
    ways: ['Sab Orders', /^Open #7194,/, 'Mark Ready & Packed 📦', 'Take over', '📸 Take Photo'],
    isUsed: assertPackedWithPhoto(7194),
  },
  'the chat with Sunita Sharma': {
    staffId: 3,
    ways: ['WhatsApp', /^Sunita Sharma/, 'Camera'],
    isUsed: ({ office }) => assert.equal(office.shop.inbox.chats[0]!.messages.at(-1)!.msg_type, 'image'),
  },
  'the supplier’s bill': {
    staffId: 1,
    page: [/^Purchases/],
    ways: ['Scan', 'Camera'],
    isUsed: ({ shows }) => shows('New Purchase'),
  },
  'the media library': {
    staffId: 1,
    ways: ['Open My Account', 'Switch page', 'Media', 'Add photos', 'Take Photo with Camera'],
    isUsed: ({ office }) => assert.match(office.shop.media[0]!.title, /^camera_/),
  },
};

for (const [name, { staffId, page = [], ways, isUsed }] of Object.entries(CASES)) {
  describe(`a phone that ends the app while its camera is open`, () => {
    const here = phone({ staffId });
    test(`has the photo for ${name} at the next start`, async () => {
      for (const way of [...page, ...ways.slice(0, -1)]) await here.press(way);
      // Set only before the last button, the one that opens the camera. The paper slip has a
      // single button, so nothing is pressed before this.
      here.storage.isShort = true;
      await here.press(ways.at(-1)!);
      await here.restart();
      // Only the supplier’s bill has such a page. In the other cases the offer has to appear
      // without any button.
      for (const way of page) await here.press(way);
      // The curly apostrophe becomes a dot, which matches whichever apostrophe the app shows.
      await here.shows(new RegExp(`Use the photo for ${name.replace('’', '.')}`));
      await here.press('Use Photo');
      await here.pass(3000);
      await isUsed(here);
      await here.restart();
      await here.pass(5000);
      assert.ok(!here.texts().includes('Your photo is still here'));
    });
  });
}
