import { half, katli, modak, piece, quarter } from '../../../tests/examples';
import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import { usePOSStore } from '../cart/cartStore';
import { choiceAmount } from '../../catalogue/pricing';
import {
  choiceFromForm,
  choiceSummary,
  conversionHint,
  formWithAmount,
  formWithQuantity,
  initialOptionForm,
  type OptionForm,
} from './optionForm';

const loose: CatalogProduct = { ...katli, packs: [] };
const packed: CatalogProduct = {
  ...katli,
  packs: [
    { ...quarter, is_default: false },
    { ...half, is_default: true },
  ],
};
const pieces: CatalogProduct = { ...modak, packs: [] };

type Step = Partial<OptionForm> | ['quantity' | 'amount', string];

function fill(product: CatalogProduct, steps: Step[]) {
  let form = initialOptionForm(product);
  for (const step of steps) {
    const choice = choiceFromForm(product, form)!;
    if (!Array.isArray(step)) form = { ...form, ...step };
    else form = (step[0] === 'quantity' ? formWithQuantity : formWithAmount)(form, choice, step[1]);
  }
  return { form, choice: choiceFromForm(product, form)! };
}

test.each<[string, CatalogProduct, Step[], { summary: string; total: number; form?: Partial<OptionForm> }]>([
  ['starts loose at 250 g', loose, [], { summary: '250 g @ ₹1,200', total: 300 }],
  [
    'rupees become grams',
    loose,
    [['amount', '200'], { count: 2 }],
    { summary: '334 g @ ₹1,200', total: 401, form: { quantity: '167', amount: '200' } },
  ],
  [
    'grams become rupees for one portion',
    loose,
    [['quantity', '500'], { count: 3 }],
    { summary: '1.5 kg @ ₹1,200', total: 1800, form: { amount: '600' } },
  ],
  [
    'half a litre',
    { ...loose, unit: 'Litre' },
    [['quantity', '500 ml']],
    { summary: '500 g @ ₹1,200', total: 600 },
  ],
  ['another grade', loose, [['quantity', '500'], { gradeId: 12 }], { summary: '500 g @ ₹1,600', total: 800 }],
  ['a fixed pack price', packed, [{ count: 2 }], { summary: '2 × 500g', total: 1300 }],
  ['a pack without one', packed, [{ packId: 1 }], { summary: '1 × 250g', total: 300 }],
  [
    'a custom rate sets the fixed price aside',
    packed,
    [{ customRate: '1000', count: 2 }],
    { summary: '2 × 500g', total: 1000 },
  ],
  ['a custom rate of 0 is none', packed, [{ customRate: '0' }], { summary: '1 × 500g', total: 650 }],
  ['the start pack loose', packed, [{ mode: 'loose' }], { summary: '500 g @ ₹1,200', total: 600 }],
  [
    'rupees become whole pieces',
    pieces,
    [['amount', '200']],
    { summary: '5 Pcs @ ₹35', total: 175, form: { quantity: '5', amount: '200' } },
  ],
  ['a pack of pieces', modak, [{ count: 2, customRate: '30' }], { summary: '2 × Box of 6', total: 360 }],
  [
    'loose pieces of a packed product start at one',
    modak,
    [{ mode: 'loose' }],
    { summary: '1 Pcs @ ₹35', total: 35 },
  ],
])('%s, and the bill charges what the sheet showed', (_, product, steps, expected) => {
  const { form, choice } = fill(product, steps);
  expect(form).toMatchObject(expected.form ?? {});
  expect(choiceSummary(choice)).toBe(expected.summary);
  expect(choiceAmount(choice)).toBe(expected.total);

  const store = usePOSStore.getState();
  store.resetStore();
  store.addItemWithDetails(product, choice.grade, choice.pack, choice.grams, choice.qty, choice.customRate);
  expect(usePOSStore.getState().getSubtotal()).toBe(expected.total);
});

test('shows what the quantity really costs if the typed amount no longer fits', () => {
  const { form, choice } = fill(loose, [['amount', '600']]);
  expect(conversionHint(form, choice)).toBeNull();
  const dearer = { ...form, gradeId: 12 };
  expect(conversionHint(dearer, choiceFromForm(loose, dearer)!)).toBe('500g @ ₹1,600/kg = ₹800');

  const bought = fill(pieces, [['amount', '200']]);
  expect(conversionHint(bought.form, bought.choice)).toBe('5 Pcs @ ₹35/Pcs = ₹175');

  const free = { ...pieces, qualities: [{ ...piece, price_per_kg: 0 }] };
  const typed = fill(free, [['amount', '50']]);
  expect(typed.form.quantity).toBe('1');
  expect(conversionHint(typed.form, typed.choice)).toBe('1 Pcs @ ₹0/Pcs = ₹0');
});
