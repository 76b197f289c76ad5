import assert from 'node:assert/strict';
import { test } from 'node:test';
import { acceptWaitingBatches, answer, phone } from './phone.ts';

const manager = phone({ staffId: 2 });
const cook = phone({ beside: manager });
const mate = phone({ beside: manager });
const { press, shows, type } = manager;

async function openFactory(): Promise<void> {
  acceptWaitingBatches(manager);
  await press('Open My Account');
  await press(/^Factory/);
}

test('tomorrow’s bookings become a plan, its slip is printed and its material is sent', async () => {
  const { shop } = manager.office;
  await openFactory();
  await press('Batch banao');
  // The katli for the bookings are being cooked already.
  await press('Add');
  await press('Add a run of Kaju Katli');
  await press('2 recipes · Review');
  // Typed digit by digit, so that the field contains a 1 before it contains 12.
  const katli = manager.page.getByLabel('Kaju Katli output', { exact: true });
  await katli.click();
  await manager.page.keyboard.type('12', { delay: 30 });
  await press('Kal 10 am');
  await press('Send 2 to Factory');
  await shows('Sent to factory');
  await press('Print slip');
  await shows('Sent to Printer');
  await press('OK');

  const plan = shop.factory.batches.filter(({ plan_no }) => plan_no === shop.factory.batches[0]!.plan_no);
  const made = plan.find(({ recipe }) => recipe.makes.product_name === 'Kaju Katli')!;
  assert.equal(made.output_qty, 12);
  assert.equal(made.items[0]!.qty_kg, 6.72);
  assert.equal(shop.printQueue.size, 2);

  await shows(`For ${made.plan_no} · change qty if you want`);
  await press(/^Send \d items$/);
  await shows(/The factory phones are ringing\.$/);
  await press('Done');
  const [sent] = shop.factory.transfers;
  assert.equal(sent!.plan_no, made.plan_no);
  assert.ok(sent!.items.every(({ qty }) => qty > 0));
  await manager.page.getByText('Send material', { exact: false }).waitFor({ state: 'detached' });

  acceptWaitingBatches(manager);
  await cook.signIn(6);
  const news = new RegExp(`^Maal aa raha hai · TR-${sent!.id}`);
  const everywhere = [cook, mate].map(({ page }) => page.getByRole('button', { name: news }));
  await mate.signIn(6);
  for (const banner of everywhere) await banner.waitFor();
  await cook.press(news);
  await answer(cook, 'Receive');
  await cook.shows('Everything received.');
  for (const banner of everywhere) await banner.waitFor({ state: 'detached' });
  assert.ok(sent!.isReceived);
});

test('a factory count changes only what was counted, even while others cook', async () => {
  const { stock } = manager.office.shop.factory;
  const [katli, sugar] = [1001, 9001];
  await openFactory();
  await press('Stock');
  await press('Ginti');
  await type('Kaju Katli · Premium, Factory Godown', '3');
  stock.set(sugar, { ...stock.get(sugar)!, kitchen: 1 });
  const before = new Map(stock);
  await press('Save count');
  await shows(/^1 item\(s\) changed\. Short ₹/);
  await press('OK');
  assert.equal(stock.get(katli)!.godown, 3);
  for (const rest of [stock, before]) rest.delete(katli);
  assert.deepEqual(stock, before);
});
