import { openShop } from './shop.ts';

test('everything the demo shop has to show is there after all its goods and customers were renamed', () => {
  const shop = openShop();
  shop.products = shop.products.map((product) => ({ ...product, name: `New ${product.name}` }));
  for (const customer of shop.customers) customer.name = `New ${customer.name}`;
  // Many lists are written when somebody asks for them first.
  for (const list of Object.keys(shop) as (keyof typeof shop)[]) expect(shop[list]).toBeDefined();
  expect(shop.subscriptions.map(({ customer_name }) => customer_name)).toContain('Usha Menon');
});
