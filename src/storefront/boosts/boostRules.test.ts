import { type BoostProduct } from './boostsClient';
import { type BoostFilter, filterBoostProducts, productOfferText } from './boostRules';

const product = (name: string, more: Partial<BoostProduct>): BoostProduct => ({
  id: name,
  name,
  image: '',
  categoryId: '1',
  category: 'Sweets',
  stock: 1,
  price: 100,
  views: 0,
  clicks: 0,
  carts: 0,
  orders: 0,
  isBoosted: false,
  boost: { badge: '', badgeType: '', priority: 5 },
  ...more,
});

const SHELF = [
  product('Peda', { views: 5 }),
  product('Jalebi', { views: 5 }),
  product('Katli', { views: 90 }),
  product('Sev', { isBoosted: true, categoryId: '4', category: 'Namkeen' }),
  product('Ladoo', { isBoosted: true, views: 2 }),
];

test.each<[Partial<BoostFilter>, string]>([
  [{}, 'Ladoo Sev Katli Jalebi Peda'],
  [{ show: 'boosted' }, 'Ladoo Sev'],
  [{ show: 'unboosted', search: ' SWEET ' }, 'Katli Jalebi Peda'],
  [{ categoryId: '4' }, 'Sev'],
  [{ categoryId: '4', search: 'ladoo' }, ''],
])('%j lists %s', (wanted, names) => {
  const all: BoostFilter = { categoryId: '', show: 'all', search: '' };
  const listed = filterBoostProducts(SHELF, { ...all, ...wanted });
  expect(listed.map(({ name }) => name).join(' ')).toBe(names);
});

test('a product without a price is not offered for ₹0', () => {
  expect(productOfferText({ name: 'Kaju Katli', price: 112_000 })).toMatch(
    /^\*Kalvora .*\*\n\n🌟 .*\*Kaju Katli\*\n🏷️ Special Price: ₹1,12,000\n✨ .*\n\n👉 .*\/recommended$/,
  );
  expect(productOfferText({ name: 'Kaju Katli', price: 0 })).not.toMatch('₹');
});
