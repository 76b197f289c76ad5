import { createShop } from './shop.ts';

test('all demo data still loads after every product and customer was renamed', () => {
  const shop = createShop();
  shop.products = shop.products.map((product) => ({ ...product, name: `New ${product.name}` }));
  for (const customer of shop.customers) customer.name = `New ${customer.name}`;
  // Many lists are only created when they are first read.
  for (const list of Object.keys(shop) as (keyof typeof shop)[]) expect(shop[list]).toBeDefined();
  expect(shop.subscriptions.map(({ customer_name }) => customer_name)).toContain('Usha Menon');
});
