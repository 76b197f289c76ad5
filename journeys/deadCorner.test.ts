import assert from 'node:assert/strict';
import { test } from 'node:test';
import { acceptWaitingBatches, phone, until } from './phone.ts';

const here = phone();
const { enterWithPin, open, press, shows, type } = here;
const readings = (): number => here.office.requests.filter((one) => one.endsWith('/expenses')).length;

test('a search that failed without a connection is repeated when the connection is back', async () => {
  acceptWaitingBatches(here);
  await open();
  await enterWithPin('9820010001');
  await press('Open My Account');
  await press(/^Expenses/);
  await shows('Tea & Snacks');
  await press('Back');

  here.office.faults.add({ kind: 'drop' });
  await press(/^Expenses/);
  await shows('Network error. Check your connection.');
  const before = readings();
  await type('Search note or category', 'petrol');
  await until(() => readings() > before);
  await shows('Network error. Check your connection.');
  here.office.faults.clear();
  await here.page.clock.fastForward('00:30');
  await here.page.getByText('Petrol', { exact: true }).first().waitFor();
  assert.equal(await here.page.getByText('Tea & Snacks', { exact: true }).count(), 0);
  assert.equal(await here.page.getByLabel('Search note or category').inputValue(), 'petrol');
});
