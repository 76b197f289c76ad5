import assert from 'node:assert/strict';
import { test } from 'node:test';
import { readLabel } from '../tests/readLabel.ts';
import { acceptWaitingBatches, chooseFiles, pairPrinter, phone } from './phone.ts';

/** The owner's phone. */
const shop = phone();
const { press, shows, type } = shop;

test('a gift page gets photos and a video, and the code on its stickers opens it', async () => {
  acceptWaitingBatches(shop);
  await shop.signIn(1);
  await press('Open My Account');
  await press('Switch page');
  await press('Gift Wishes');
  await press('New Gift');
  await type('From (Buyer Name)', 'रमेश गुप्ता');
  await type('Boxes', '120');
  await type('Message', 'दीपावली की शुभकामनाएँ!');
  await chooseFiles(shop, 'Add Photos', 'assets/pictures/logo.png', 'assets/pictures/launcher.png');
  await shows(/^Photos 2\/12/);
  await chooseFiles(shop, 'Add Video', 'backoffice/reel.webm');
  await shows(/Video 1\/1/);
  await press('Create Gift Page');
  await pairPrinter(shop);
  await press('Print Stickers');
  await shows('120 stickers sent to the printer');

  const label = shop.page.locator('#counter img');
  const picture = await label.evaluate((image: HTMLImageElement) =>
    fetch(image.src).then((file) => file.text()),
  );
  const receiver = await shop.page.context().newPage();
  await receiver.goto(readLabel({ picture }));
  await receiver.getByText('दीपावली की शुभकामनाएँ!').waitFor();
  const pictures = receiver.locator('img');
  assert.equal(await pictures.count(), 2);
  assert.ok(await pictures.first().evaluate((image: HTMLImageElement) => image.decode().then(() => true)));
  await receiver.locator('video').waitFor();

  await shop.page.getByRole('button', { name: 'Back', exact: true }).last().click();
  await press(/^रमेश गुप्ता/);
  await shows('Scanned the QR');
  await shows(/printed so far 120$/);
});
