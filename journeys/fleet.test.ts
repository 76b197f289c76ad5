import assert from 'node:assert/strict';
import { test } from 'node:test';
import { moveRiders } from '../backoffice/fleet.ts';
import { phone, until, waitUntilStill } from './phone.ts';

const manager = phone({ staffId: 1 });
const { press, shows } = manager;

const rider = (name: string) => manager.page.locator('.leaflet-marker-icon').filter({ hasText: name });

/** The rider's position on the screen. */
const placeOf = (name: string): Promise<{ x: number; y: number }> =>
  rider(name).evaluate((element) => {
    const { x, y } = element.getBoundingClientRect();
    return { x, y };
  });

/** Lets the rider drive for a minute, and waits until his marker has moved. */
async function movesOn(name: string): Promise<void> {
  const before = await placeOf(name);
  moveRiders(manager.office.shop, 60);
  await until(async () => {
    const { x, y } = await placeOf(name);
    return Math.hypot(x - before.x, y - before.y) > 20;
  });
}

test('the map follows the riders, also after the connection to their positions was lost', async () => {
  const { shop, faults } = manager.office;
  moveRiders(shop, 60);
  await manager.page.getByRole('tab', { name: /^Orders/ }).click();
  await press('Live Fleet Map');
  await shows('2 live · 2 on delivery · 3 partners');
  await press('Imran Shaikh, Delivering');
  await shows(/^\d+\.\d km · \d+ min$/);
  // Wait until the map has stopped above him.
  await waitUntilStill(rider('Imran Shaikh'));
  await movesOn('Imran Shaikh');

  faults.add({ on: '/delivery_boys.json', kind: 'drop' });
  for (const hangUp of shop.fleet.listeners.values()) hangUp();
  await shows(/3 partners · (polling|connecting…)$/);
  await shows('Imran Shaikh');
  faults.clear();
  await shows('2 live · 2 on delivery · 3 partners');
  assert.equal(shop.fleet.listeners.size, 1);
  await movesOn('Imran Shaikh');
});

test('leaving the map while it zooms causes no errors', async () => {
  const errors: Error[] = [];
  manager.page.on('pageerror', (error) => errors.push(error));
  moveRiders(manager.office.shop, 60);
  await manager.page.getByRole('tab', { name: /^Orders/ }).click();
  await press('Live Fleet Map');
  await shows(/3 partners/);
  await waitUntilStill(rider('Imran Shaikh'));
  await manager.page.mouse.move(200, 300);
  await manager.page.mouse.wheel(0, -300);
  await manager.page.goBack();
  await shows('Live Orders');
  await manager.page.waitForTimeout(1500);
  assert.deepEqual(errors, []);
});
