import assert from 'node:assert/strict';
import { test } from 'node:test';
import { stockByStore } from '../backoffice/factoryStock.ts';
import { acceptWaitingBatches, answer, type Phone, phone, until } from './phone.ts';

const OWNER = 1;
const SALESMAN = 3;
const COOK = 6;

const kitchen = phone();
const office = phone({ beside: kitchen, size: 'tablet' });
const shop = () => kitchen.office.shop;
const batch = (id: number) => shop().factory.batches.find((one) => one.id === id)!;

/** Signs in, opens the page Factory and waits until the phone can receive pushes. */
async function openFactoryPage(on: Phone, staffId: number): Promise<void> {
  acceptWaitingBatches(kitchen);
  shop().staff.find(({ id }) => id === staffId)!.tabs = ['factory', 'account'];
  const before = shop().pushes.streams.size;
  // Lets the test move the phone's clock forward.
  await on.page.clock.install();
  await on.signIn(staffId);
  await on.page.getByRole('tab', { name: 'Factory' }).click();
  await until(() => shop().pushes.streams.size > before);
}

/** Plans 30 kg of Kaju Katli, as the owner would, and cancels the batch that is waiting. */
async function plan(): Promise<number> {
  batch(801).status = 'cancelled';
  const [recipe] = shop().factory.recipes;
  await fetch(`${kitchen.office.url}/api/v1/manufacturing/factory/plans`, {
    method: 'POST',
    headers: {
      'Content-Type': 'application/json',
      Authorization: `Bearer ${kitchen.office.tokenFor(OWNER)}`,
    },
    body: JSON.stringify({
      lane: 'factory',
      priority: 'urgent',
      staff_ids: [COOK],
      cook_mins: 30,
      notes: '',
      batches: [
        {
          recipe_id: recipe!.id,
          output_qty: 30,
          is_custom: false,
          items: recipe!.lines.map(({ quality_id, base_qty }) => ({
            quality_id,
            qty_kg: base_qty * 3,
            kind: 'ingredient',
          })),
        },
      ],
    }),
  });
  return shop().factory.batches[0]!.id;
}

/** The grades of Kaju Katli on the factory's shelf, and the sugar in its kitchen. */
function stock(): number[] {
  const { outputs, lines } = shop().factory.recipes[0]!;
  const sugar = stockByStore(shop(), lines[1]!.quality_id);
  return [
    ...outputs.map(({ quality_id }) => stockByStore(shop(), quality_id).godown),
    sugar.kitchen + sugar.godown,
  ];
}

/** Takes a step while the phone is offline, and waits until the back office has received it later. */
async function withoutLine(id: number, step: () => Promise<void>): Promise<void> {
  const { status } = batch(id);
  kitchen.office.faults.add({ kind: 'drop' });
  await step();
  assert.equal(batch(id).status, status);
  kitchen.office.faults.clear();
  await until(() => batch(id).status !== status);
}

for (const [line, take] of [
  ['', (_id: number, step: () => Promise<void>) => step()],
  [', the line down at each step', withoutLine],
] as const)
  test(`a batch rings, is accepted, cooked and weighed in grade by grade${line}`, async () => {
    await openFactoryPage(kitchen, COOK);
    const before = stock();
    const id = await plan();
    const button = (name: RegExp) => kitchen.page.getByRole('button', { name });
    await answer(kitchen, 'ACCEPT PRODUCTION');
    await until(() => batch(id).status === 'accepted');

    await take(id, async () => {
      await kitchen.press(/^Shuru.*Kaju Katli/);
      await kitchen.page.getByRole('radio', { name: '30 min' }).click();
      await kitchen.press('Shuru Karo (30 min)');
      await kitchen.shows(/^Ban raha hai · 0\smin/);
      await until(() => button(/^Ban Gaya.*Kaju Katli/).isEnabled());
    });
    await kitchen.page.clock.fastForward('31:00');
    await kitchen.shows(/Kaju Katli Ban Gaya!/);

    await take(id, async () => {
      await kitchen.press(/^Ban Gaya \(Entry Karo\).*Kaju Katli/);
      await kitchen.press('Weight daalo');
      await kitchen.type('Premium in kg', '27');
      await kitchen.type('Classic in kg', '2,5');
      await kitchen.press('Complete & Book Stock');
      await button(/^Ban Gaya.*Kaju Katli/).waitFor({ state: 'detached' });
    });
    await until(() => batch(id).status === 'completed');
    const [premium, classic, sugar] = stock().map((held, nth) => held - before[nth]!);
    assert.deepEqual([premium, classic, sugar], [27, 2.5, -13.5]);
    assert.deepEqual([batch(id).cook_mins, batch(id).cook], [30, 'Ganesh More']);
  });

test('the owner changes one batch and stops another, and the kitchen is notified of both', async () => {
  await openFactoryPage(kitchen, COOK);
  await openFactoryPage(office, OWNER);
  const cooking = batch(805);
  const stopped = batch(806);
  cooking.staff_ids = [COOK];
  stopped.staff_ids = [COOK];

  await office.press(/^Open Besan Ladoo/);
  await office.press('Edit / Cancel');
  await office.press('+5 kg');
  await office.press('Save Changes');
  await office.shows('Batch Updated');
  await office.press('OK');
  await kitchen.shows('Batch changed');
  await answer(kitchen, 'OK, seen');
  await kitchen.shows('17 kg');

  await office.press(/^More for Gajar Halwa/);
  await office.press('Cancel batch');
  await office.press('Haan, cancel');
  await kitchen.shows('STOP this batch');
  await answer(kitchen, 'OK, seen');
  await until(async () => !(await kitchen.page.getByRole('button', { name: /^Open Gajar Halwa/ }).count()));
  await until(() => !cooking.alert && !stopped.alert);
});

test('if two people accept the same batch, the second is told who has it', async () => {
  await openFactoryPage(kitchen, COOK);
  // A salesman, because a batch that a manager accepts stays free for the cooks.
  shop().staff.find(({ id }) => id === SALESMAN)!.permissions.page_factory = 1;
  await openFactoryPage(office, SALESMAN);
  // Assigned to a cook without a phone, so that no phone rings. Due as early as another batch, because in the
  // evening it would be far down the list, among tomorrow's.
  Object.assign(batch(802), {
    status: 'queued',
    cook: '',
    staff_ids: [21],
    ready_by: batch(804).ready_by,
  });
  const accept = /^Accept Karo.*Gulab Jamun/;
  for (const { press, page } of [kitchen, office]) {
    await press('Refresh batches');
    await page.getByRole('button', { name: accept }).waitFor();
  }
  await office.press(accept);
  await until(() => batch(802).status === 'accepted');
  await kitchen.press(accept);
  await kitchen.shows('Suresh Patil has taken this batch already.');
  await kitchen.press('OK');
  await kitchen.page.getByRole('button', { name: /^Shuru.*Gulab Jamun/ }).waitFor();
});
