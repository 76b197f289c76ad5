import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { phone } from './phone.ts';

const owner = phone({ staffId: 1 });
const { press } = owner;

/** Puts a thumb down on the same place again, as people do who think that nothing has happened. */
async function tap(name: string | RegExp, pauses: number[], across = 0.5): Promise<void> {
  const button = owner.page
    .getByRole('button', { name, exact: typeof name === 'string' })
    .filter({ visible: true })
    .first();
  await button.scrollIntoViewIfNeeded();
  // What has just come up takes no tap at first.
  await sleep(1000);
  const { x, y, width, height } = (await button.boundingBox())!;
  for (const pause of [0, ...pauses]) {
    await sleep(pause);
    await owner.page.touchscreen.tap(x + width * across, y + height / 2);
  }
  await sleep(1000);
}

async function openPage(name: RegExp): Promise<void> {
  await press('Open My Account');
  await press(name);
}

for (const pause of [120, 700])
  test(`a second tap on "Pause" after ${pause} ms leaves the next customer’s plan alone`, async () => {
    const active = () =>
      new Set(
        owner.office.shop.subscriptions
          .filter(({ status }) => status === 'active')
          .map(({ customer_name }) => customer_name),
      ).size;
    await openPage(/^Subscriptions/);
    await press(/^Plans/);
    const before = active();
    await tap(/^Pause/, [pause]);
    assert.equal(active(), before - 1);
  });

test('impatient taps on "Save" take no colleague off the ring list', async () => {
  const before = structuredClone(owner.office.shop.orderAlerts.modes);
  await openPage(/^Order Alerts/);
  await press('3 baar');
  await tap('Save', [700, 700]);
  assert.equal(owner.office.shop.orderAlerts.ring.rounds, 3);
  assert.deepEqual(owner.office.shop.orderAlerts.modes, before);
});

test('three quick taps are three packs', async () => {
  await owner.page.getByRole('tab', { name: /^POS/ }).click();
  await tap('Add Kaju Katli', [120, 120], 0.85);
  await owner.shows('3×250g');
});
