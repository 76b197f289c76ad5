import assert from 'node:assert/strict';
import { test } from 'node:test';
import { phone } from './phone.ts';

const here = phone({ staffId: 1 });
const DAY_MS = 86_400_000;

/** The copies of answers on the phone, by the end of their file names. */
const copies = (): string[] =>
  [...here.storage.files.keys()]
    .filter((name) => name.includes('/kvr-cache/'))
    .map((name) => name.slice(-20));

test('copies that were not needed for weeks are deleted, and no others', async () => {
  await here.press(/^Party/);
  const parties = copies().filter((name) => name.endsWith('party_list.json'));
  assert.equal(parties.length, 1);
  const later = async (days: number): Promise<void> => {
    for (const [name, at] of here.storage.written) here.storage.written.set(name, at - days * DAY_MS);
    await here.restart();
    await here.pass(150_000);
  };
  await later(20);
  assert.ok(copies().includes(parties[0]!));
  await later(20);
  assert.ok(!copies().includes(parties[0]!));
  assert.notDeepEqual(copies(), []);
});
