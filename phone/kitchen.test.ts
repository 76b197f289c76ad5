import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';

const here = phone({ staffId: 6 });
const { press } = here;

test('when the time is up, the phone speaks and has a notification, until the batch is entered', async () => {
  const { reminders, spoken } = here.notifications;
  const [katli, ...others] = here.office.shop.factory.batches;
  for (const batch of others) batch.status = 'cancelled';
  // Otherwise the batch would be due tomorrow when the test runs late in the evening, and would not ring.
  katli!.ready_by = katli!.created_at;
  here.notifications.deliver({ data: { type: 'factory_batch_queued', batch_id: String(katli!.id) } });
  await press('ACCEPT PRODUCTION');
  await press(/^Shuru.*Kaju Katli/);
  await press('1 ghanta');
  const start = here.app.clock.now;
  await press('Shuru Karo (1 ghante)');
  const { content, trigger } = [...reminders.values()][0]!;
  assert.equal(content.title, '🍲 Kaju Katli Ban Gaya!');
  assert.equal(Math.round((trigger.timestamp - start) / 60_000), 60);

  await here.pass(62 * 60_000);
  assert.ok(spoken.includes('Kaju Katli ban gaya ho to entry kar do jaldi!'));
  await press(/^Ban Gaya \(Entry Karo\).*Kaju Katli/);
  await press('Haan, ban gaya');
  assert.equal(katli!.status, 'completed');
  assert.equal(reminders.size, 0);
});
