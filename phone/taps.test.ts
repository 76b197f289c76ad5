import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';

const here = phone({ staffId: 1 });
const { press, texts } = here;

test('the second tap of a double tap does not answer the question that the first one has opened', async () => {
  await press('Open My Account');
  await press(/^Logout/, 200);
  await press('Cancel', 1000);
  assert.ok(texts().includes('Cancel'));
  await press('Cancel');
  assert.ok(!texts().includes('Cancel'));
});
