import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';

const owner = phone({ staffId: 1 });
const { press, shows, type } = owner;

async function openAnjali(): Promise<void> {
  await press(/^Party/);
  await type('Search party by name, mobile, city, GST', 'anjali');
  await press(/^Anjali Gokhale/);
}

test('a payment whose answer was lost is booked once, even if the app is killed before it knows', async () => {
  await openAnjali();
  await press('Receive');
  await type('Amount', '१०००');
  owner.line.state = 'torn';
  await press('Record ₹1,000');
  await shows('Payment saved on phone');
  await owner.restart();
  owner.line.state = 'up';
  await owner.pass(60_000);
  await openAnjali();
  await shows('₹815');
  assert.deepEqual(
    owner.office.shop.receipts.map(({ amount }) => amount),
    [1000],
  );
});

test('a return whose answer was lost is booked once', async () => {
  await openAnjali();
  await press(/^CASH\/\d+, ₹[\d,]+$/);
  await press('Return Items');
  await press(/^All of /);
  owner.line.state = 'torn';
  await press('Save');
  await press('Yes, Return');
  await shows('No Answer');
  await press('OK');
  owner.line.state = 'up';
  await press('Save');
  await press('Yes, Return');
  await shows(/^Give ₹/);
  assert.equal(owner.office.shop.returns.length, 1);
});
