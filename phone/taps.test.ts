import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openForm, OWNER } from './forms.ts';
import { phone } from './phone.ts';

const here = phone({ staffId: OWNER });
const { press, texts } = here;

test('the second tap of a double tap does not answer the question that the first one has opened', async () => {
  await press('Open My Account');
  await press(/^Logout/, 200);
  await press('Cancel', 1000);
  assert.ok(texts().includes('Cancel'));
  await press('Cancel');
  assert.ok(!texts().includes('Cancel'));
});

for (const [page, button] of [
  ['Orders', 'Accept #7200'],
  ['Factory', /^Accept Karo .*Kaju Katli/],
] as const)
  test(`taps on "${button}" do not open the card behind it while it is busy`, async () => {
    await openForm(here, [page]);
    here.office.faults.add({ kind: 'hold', until: new Promise(() => {}) });
    await here.pressTwice(button);
    assert.ok(!here.app.screen.modal, `The second tap has opened ${texts().join(' · ').slice(0, 200)}`);
  });

for (const [page, button, below] of [
  ['Godowns', 'Shop, View Stock', 'Godowns & Stock'],
  ['Ads', /^Approvals/, 'AI Studio'],
] as const)
  test(`the back button leads from "${button}" back to the page ${page}`, async () => {
    await openForm(here, [page]);
    await press(button);
    assert.ok(!texts().includes(below));
    await here.back();
    await here.shows(below);
  });
