import assert from 'node:assert/strict';
import { test } from 'node:test';
import { DISPLAYS } from './android/display.ts';
import { fieldsOf, openForm, OWNER } from './forms.ts';
import { phone } from './phone.ts';
import { nameOf } from './reading.ts';
import type { View } from './android/screen.ts';

// Beside the keyboard, this phone has room for a single row.
const here = phone({ staffId: OWNER, display: DISPLAYS.small, fontScale: 1.3 });

test('counts that are typed without a pause stand beside their own goods', async () => {
  await openForm(here, ['Products', 'Daily stock tally']);
  const typed = ['13', '13', '15', '7.5', '20', '4', '31', '8'];
  const counts = (): View[] =>
    fieldsOf(here)
      .filter((field) => nameOf(field).startsWith('Count of '))
      .slice(0, typed.length);
  await here.type(nameOf(counts()[0]!), typed.join('\n'));
  assert.deepEqual(
    counts().map((field) => here.app.screen.fields.of(field)!.text),
    typed,
  );
});
