import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone, until } from './phone.ts';

const manager = phone({ staffId: 1 });
const { press, shows } = manager;

const WAITING = ['7191', '7193', '7196', '7195', '7194', '7198'];

/** The customers of the planned route, in order. */
const route = (): Promise<string[]> =>
  manager.page
    .getByRole('button', { name: /^Drop \d+, / })
    .evaluateAll((drops) => drops.map((drop) => drop.getAttribute('aria-label')!.split(', ')[1]!));

const kilometres = async (): Promise<number> =>
  parseFloat((await manager.page.getByText(/^≈ [\d.]+ km/).innerText()).slice(2));

test('six orders are planned as one run: a customer shares his location, the stops are sorted, and the run is sent once', async () => {
  const { shop } = manager.office;
  const ramesh = shop.orders.find(({ id }) => id === 7193)!;
  // An address that no map finds.
  ramesh.delivery_address = 'Behind the old mill, Pune';
  await manager.page.getByRole('tab', { name: /^Orders/ }).click();
  await press('Dispatch Planner');
  for (const id of WAITING) await press(new RegExp(`^Add .*, #${id}$`));
  await shows(/ km · 1 without pin$/);

  await press('Drop 2, Ramesh Patil');
  await press('Ask Pin');
  await shows('Waiting for the customer to share location on WhatsApp…');
  // The customer takes a moment to answer.
  await shows("Exact pin from the customer's WhatsApp");
  await press('Done');

  await press('Move Maria Fernandes up');
  await until(async () => (await route()).slice(4).join() === 'Maria Fernandes,Farida Shaikh');
  const byHand = await kilometres();
  await press('Best Order');
  await until(async () => (await kilometres()) < byHand);
  const best = await route();

  await press('Santosh Waghmare, online');
  // The connection breaks during the answer, but the rider has the orders.
  manager.office.faults.add({ on: 'kq_create_delivery_run', kind: 'cut', times: 1 });
  await press('Send 6 Drops to Santosh Waghmare');
  await shows('Sent to Santosh Waghmare');
  await press('Done');
  await shows('Live Orders');
  assert.deepEqual(
    shop.runs.map(({ rider_id, stops }) => [rider_id, stops.map((stop) => stop.customer_name)]),
    [[21, best]],
  );
  const { lat, location_source } = shop.runs[0]!.stops.find((stop) => stop.order_id === 7193)!;
  assert.deepEqual([lat, location_source], [ramesh.lat, 'whatsapp_gps']);
  assert.ok(
    WAITING.every((id) => shop.orders.find((order) => order.id === Number(id))?.delivery_boy_id === 21),
  );
});

test('the phone’s back key asks before it discards a route', async () => {
  await manager.page.getByRole('tab', { name: /^Orders/ }).click();
  await press('Dispatch Planner');
  await press('Add All');
  await manager.page.keyboard.press('Escape');
  await press('Stay');
  await shows('Dispatch');
  await manager.page.keyboard.press('Escape');
  await press('Leave');
  await shows('Live Orders');
});
