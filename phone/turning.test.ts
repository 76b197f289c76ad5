import { test } from 'node:test';
import { DISPLAYS } from './android/display.ts';
import { FORMS, openForm, OWNER, titleOf, typeInForm } from './forms.ts';
import { phone } from './phone.ts';

const here = phone({ staffId: OWNER, display: DISPLAYS.tablet });

for (const form of FORMS)
  test(`what was typed stays in ${titleOf(form)} while a tablet is turned`, async () => {
    await openForm(here, form);
    const { check } = await typeInForm(here);
    for (const way of ['sideways', 'upright']) {
      await here.turn();
      check(`the tablet was turned ${way}`);
    }
  });
