import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openForm, OWNER } from './forms.ts';
import { phone } from './phone.ts';

const here = phone({ staffId: OWNER });

test('a row stays in place when its stock changes, so that its quantity can be typed to the end', async () => {
  const { factory, products } = here.office.shop;
  const { id } = products.find(({ name }) => name === 'Kesar Peda')!.grades[0]!;
  await openForm(here, ['Factory', 'Stock']);
  await here.type('Kesar Peda · Regular qty', '1');
  factory.stock.set(id, { kitchen: 3, godown: 0, shop: 0 });
  await here.press('Refresh');
  await here.typeAtOnce('5');
  await here.press('1 item Factory bhejo');
  await here.shows('Ho gaya');
  assert.equal(factory.stock.get(id)!.kitchen, 3 + 15);
});
