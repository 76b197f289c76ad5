import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';

const owner = phone({ staffId: 1 });
const { press, shows } = owner;

test('a refund whose answer was lost is sent once, and shown as being processed', async () => {
  await press('Open My Account');
  await press(/^Online Payments/);
  owner.line.state = 'torn';
  await press('Refund via Cashfree');
  await press('Refund ₹1,380');
  await shows(/Pata nahi chala/);
  await press('OK');
  await shows('Jawab nahi aaya: status check karein.');
  owner.line.state = 'up';
  // The app notices by itself that the connection is back, and updates the refund.
  await owner.pass(30_000);
  await shows('Refunds (4)');
  const sent = owner.office.requests.filter((path) => path.endsWith('/cashfree'));
  assert.deepEqual([sent.length, owner.texts().filter((text) => text === 'Processing').length], [1, 2]);
});
