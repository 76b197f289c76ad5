/*
 * Checks which grade and pack a newly picked product gets, and how picks turn into cards. The
 * picks are read through `cartCard` and `productsCard`, so the tests cover what is sent to the
 * website and not the inner shape of a pick.
 */
import { katli, modak, quarter, regular, special } from '../../../tests/examples';
import type { CatalogProduct } from '../../foundation/records/catalogRecords';
import { cartCard, productsCard, toggleProduct } from './pickedProducts';

const notDefault = { ...regular, is_default: false };

test.each<[string, Partial<CatalogProduct>, object]>([
  [
    'its usual grade, sold out or not',
    { qualities: [special, { ...regular, stock: 0 }] },
    { quality_id: 11 },
  ],
  [
    'else the first that is there',
    {
      qualities: [
        { ...notDefault, stock: 0 },
        { ...special, stock: 2 },
      ],
    },
    { quality_id: 12 },
  ],
  ['else the first', { qualities: [notDefault, special] }, { quality_id: 11 }],
  [
    'its usual pack',
    {
      packs: [
        { ...quarter, is_default: false },
        { ...quarter, weight_grams: 500 },
      ],
    },
    { grams: 500 },
  ],
])('a product is picked in %s', (_, differs, item) => {
  const card = cartCard(toggleProduct([], { ...katli, ...differs }));
  expect(card).toMatchObject({ items: [{ product_id: 1, qty: 1, name: 'Kaju Katli', ...item }] });
});

test('a product without grades and packs names none', () => {
  // Grade and weight are 0 here, and `cartCard` leaves out both fields for 0 instead of sending a
  // zero.
  const card = cartCard(toggleProduct([], { ...katli, qualities: [], packs: [] }));
  expect(card).toEqual({
    type: 'staff_cart',
    items: [{ product_id: 1, qty: 1, name: 'Kaju Katli' }],
  });
});

test('at most ten products are picked, and each can be removed again', () => {
  const all = Array.from({ length: 11 }, (_, nth) => ({ ...modak, id: nth + 1 }));
  // The eleventh product finds ten picks and returns them unchanged, so id 11 is missing.
  const ten = all.reduce(toggleProduct, []);
  expect(productsCard(ten)).toEqual({ type: 'products', product_ids: [1, 2, 3, 4, 5, 6, 7, 8, 9, 10] });
  // Removing must work at the limit too: id 4 is already picked, so ten become nine.
  expect(toggleProduct(ten, all[3]!)).toHaveLength(9);
});
