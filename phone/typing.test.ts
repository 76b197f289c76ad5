import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fieldsOf, FORMS, openForm, OWNER, titleOf } from './forms.ts';
import { textLayoutOf } from './android/layout.ts';
import { phone } from './phone.ts';
import { nameOf } from './reading.ts';
import type { View } from './android/screen.ts';

// On Android 10, lists also take taps while a field has the focus and no keyboard, and the keyboard of a page counts as
// visible for longer. What works there works on later versions, too.
const here = phone({ staffId: OWNER, androidVersion: 29, fontScale: 1.3 });

/** Sheets without fields, on pages with a search. */
const CHOICES: typeof FORMS = [
  ['Bills', /^Day: /],
  ['Bills', /^CASH/],
  ['Party', /^Ajay Malhotra/],
  ['Purchases', /^Kon/],
];

/** In long forms, the first fields are enough. */
const MOST_FIELDS = 8;

const isForNumbers = ({ props }: View): boolean =>
  ['number-pad', 'decimal-pad', 'numeric'].includes(String(props.keyboardType));

/** Fields in which people type something new, and do not continue what is there. An address is refined. */
const isTypedAnew = (field: View): boolean =>
  isForNumbers(field) || (field.props.returnKeyType === 'search' && nameOf(field) !== 'Search a place');

for (const form of FORMS)
  test(`people can type in ${titleOf(form)}`, async () => {
    await openForm(here, form);
    const { fields, layout } = here.app.screen;
    const typed = (): string | undefined => fields.focused?.text;
    if (fields.focused)
      assert.ok(
        fields.isKeyboardOpen,
        `"${nameOf(fields.focused.view)}" has the focus, but there is no keyboard`,
      );
    assert.deepEqual(here.deadButtons(), [], 'The first tap on these does nothing');

    // From the last to the first, because a search at the top may hide the others.
    for (const field of fieldsOf(here).slice(0, MOST_FIELDS).toReversed()) {
      const name = nameOf(field);
      const before = fields.of(field)?.text;
      const text = field.props.keyboardType ? '12' : 'kaju';
      // A field that has the focus already needs no tap.
      if (fields.focused?.view.tag === field.tag) await here.typeAtOnce(text);
      else await here.type(name, text);
      if (!before || isTypedAnew(field))
        assert.equal(typed(), text, `"${text}" was typed into "${name}", and it shows "${typed()}"`);
      const { view } = fields.focused!;
      const { height } = textLayoutOf(view, Infinity, here.display);
      assert.ok(
        height <= layout.textRoomOf(view).height + 1,
        `With large letters, "${text}" is cut off in "${name}"`,
      );
      assert.deepEqual(
        here.deadButtons(),
        [],
        `After typing in "${name}", the first tap on these does nothing`,
      );
      if (!isTypedAnew(field)) continue;
      await here.closeKeyboard();
      await here.type(name, '7');
      assert.equal(
        typed(),
        '7',
        `"7" was typed into "${name}" to replace "${text}", and it shows "${typed()}"`,
      );
    }
  });

for (const choice of CHOICES)
  test(`the first tap counts in ${titleOf(choice)}`, async () => {
    await openForm(here, choice);
    assert.ok(here.app.screen.modal);
    assert.deepEqual(
      here.deadButtons(),
      [],
      'After a search on the page, the first tap on these does nothing',
    );
  });
