/*
 * Replays what a seller does on the option sheet and checks the summary, the price and the
 * converted fields. Each case of the table is then put into the cart store, whose subtotal must
 * equal the price on the sheet. A separate test covers the hint for an amount that no longer fits
 * the quantity.
 */
import type { CatalogProduct } from '../../foundation/saleRecords';
import { usePOSStore } from '../cartStore';
import { choiceAmount } from '../pricing';
import {
  choiceOf,
  conversionHint,
  type OptionForm,
  startForm,
  summaryOf,
  withAmount,
  withQuantity,
} from './optionForm';

const sweets: CatalogProduct = {
  id: 7,
  name: 'Kaju Katli',
  category_id: '1',
  category_ids: ['1'],
  unit: 'Kg',
  is_weight: true,
  product_type: 'sale',
  image_url: null,
  qualities: [
    { id: 71, quality_name: 'Regular', price_per_kg: 1200, is_default: true },
    { id: 72, quality_name: 'Premium', price_per_kg: 1450 },
  ],
  packs: [],
  variation_prices: [],
};
/**
 * Only Regular in 500g has a fixed price, and its ₹650 differs from the ₹600 by weight, so a total
 * shows which of the two was used.
 */
const packed: CatalogProduct = {
  ...sweets,
  packs: [
    { pack_id: 1, label: '250g', weight_grams: 250 },
    { pack_id: 2, label: '500g', weight_grams: 500, is_default: true },
  ],
  variation_prices: [{ id: 9, quality_id: 71, pack_id: 2, price: 650 }],
};
const boxes: CatalogProduct = {
  ...sweets,
  unit: 'Box',
  is_weight: false,
  unit_grams: 400,
  qualities: [{ id: 71, quality_name: 'Regular', price_per_kg: 120 }],
};
/**
 * Two cartons at ₹100 are expected to cost 2 × 6 × 100 = ₹1,200: the 6000 counts as six priced
 * units, not as 6000 / 400 = 15.
 */
const cartons: CatalogProduct = {
  ...boxes,
  packs: [{ pack_id: 5, label: 'Carton', weight_grams: 6000, is_default: true }],
};

/**
 * An object sets fields directly; a pair acts like typing and converts the other field.
 */
type Step = Partial<OptionForm> | ['quantity' | 'amount', string];

function fill(product: CatalogProduct, steps: Step[]) {
  let form = startForm(product);
  for (const step of steps) {
    // Worked out anew before each step, because an earlier step may have changed the grade or pack
    // that sets the price.
    const choice = choiceOf(product, form)!;
    if (!Array.isArray(step)) form = { ...form, ...step };
    else form = (step[0] === 'quantity' ? withQuantity : withAmount)(form, choice, step[1]);
  }
  return { form, choice: choiceOf(product, form)! };
}

// Rounding shows in the totals: ₹200 buys 166.67 g, kept as 167; two portions are 334 g and cost
// ₹400.80, so ₹401.
test.each<[string, CatalogProduct, Step[], { summary: string; total: number; form?: Partial<OptionForm> }]>([
  ['starts loose at 250 g', sweets, [], { summary: '250 g @ ₹1,200', total: 300 }],
  [
    'rupees become grams',
    sweets,
    [['amount', '200'], { count: 2 }],
    { summary: '334 g @ ₹1,200', total: 401, form: { quantity: '167', amount: '200' } },
  ],
  [
    'grams become rupees for one portion',
    sweets,
    [['quantity', '500'], { count: 3 }],
    { summary: '1.5 kg @ ₹1,200', total: 1800, form: { amount: '600' } },
  ],
  [
    'another grade',
    sweets,
    [['quantity', '500'], { gradeId: 72 }],
    { summary: '500 g @ ₹1,450', total: 725 },
  ],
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
    'rupees become units',
    boxes,
    [['amount', '200']],
    { summary: '1.67 Box @ ₹120', total: 200, form: { quantity: '1.67' } },
  ],
  ['a pack of pieces', cartons, [{ count: 2, customRate: '100' }], { summary: '2 × Carton', total: 1200 }],
  [
    'loose pieces of a packed product start at one',
    cartons,
    [{ mode: 'loose' }],
    { summary: '1 Box @ ₹120', total: 120 },
  ],
])('%s, and the bill charges what the sheet showed', (_, product, steps, expected) => {
  const { form, choice } = fill(product, steps);
  // Compares just the fields a case lists; without any, this passes.
  expect(form).toMatchObject(expected.form ?? {});
  expect(summaryOf(form, choice)).toBe(expected.summary);
  expect(choiceAmount(choice)).toBe(expected.total);

  const store = usePOSStore.getState();
  // The store is shared by all cases, so lines left from the one before would add to the subtotal.
  store.resetStore();
  // Hands over the parts of the choice but no total, so the store has to arrive at the price
  // itself.
  store.addItemWithDetails(product, choice.grade, choice.pack, choice.grams, choice.qty, choice.customRate);
  expect(usePOSStore.getState().getSubtotal()).toBe(expected.total);
});

test('says what a stale amount really buys', () => {
  const { form, choice } = fill(sweets, [['amount', '600']]);
  expect(conversionHint(form, choice)).toBeNull();
  // Sets the grade without a conversion: the amount stays at 600 while 500 g now cost 0.5 × 1450 =
  // ₹725.
  const dearer = { ...form, gradeId: 72 };
  expect(conversionHint(dearer, choiceOf(sweets, dearer)!)).toBe('500g @ ₹1,450/kg = ₹725');

  // At a price of 0, rupees cannot be turned into units; the quantity is 1 and the hint says ₹0
  // despite the typed 50.
  const free = { ...boxes, qualities: [{ id: 71, quality_name: 'Regular', price_per_kg: 0 }] };
  const typed = fill(free, [['amount', '50']]);
  expect(typed.form.quantity).toBe('1');
  expect(conversionHint(typed.form, typed.choice)).toBe('1 Box @ ₹0/Box = ₹0');
});
