import assert from 'node:assert/strict';
import { test } from 'node:test';
import { FORMS, openForm, OWNER, titleOf, typeInForm } from './forms.ts';
import { phone } from './phone.ts';

const here = phone({ staffId: OWNER });

/** Notifications that lead to a tab and to a page over the tabs. */
const LEADING_ELSEWHERE: Record<string, string>[] = [{ type: 'batch_cooked' }, { page: 'reviews' }];

for (const form of FORMS)
  test(`what was typed stays in ${titleOf(form)}`, async () => {
    await openForm(here, form);
    const { name, isThere, check } = await typeInForm(here);
    const { screen } = here.app;

    for (const isInFront of [false, true]) here.app.putInFront(isInFront);
    await here.settle();
    check('a call');

    // A page gives way to another one. So do the cart and the checkout, which come back with the counter.
    if (!screen.modal || titleOf(form).includes('Open cart')) return;
    for (const data of LEADING_ELSEWHERE) {
      here.notifications.tap({ data });
      await here.pass(1000);
      check(`a notification that leads elsewhere (${JSON.stringify(data)})`);
    }
    await here.type(name, '');
    await here.back();
    check('the back button, which should only close the keyboard');
    await here.back();
    assert.ok(!isThere(), `The back button does not close the sheet with "${name}"`);
  });
