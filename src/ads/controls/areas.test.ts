import { shopRadiusIn, withAreaAdded, withShopRadius } from './areas';

const SHOP = { lat: 18.5, lng: 73.8 };
const BANER = { type: 'neighborhood', key: '411045', name: 'Baner', country: 'IN' };

test('there is only one radius around the shop, beside other places', () => {
  const near = withShopRadius([BANER], SHOP, 5);
  const places = withShopRadius(near, SHOP, 12);
  expect(places).toEqual([
    BANER,
    { type: 'pin', name: '12 km around the shop', lat: 18.5, lng: 73.8, radius_km: 12 },
  ]);
  expect([shopRadiusIn(places), shopRadiusIn([BANER])]).toEqual([12, undefined]);
});

test('a place is added only once, unless it has no key', () => {
  expect(withAreaAdded([BANER], { ...BANER, name: 'Baner Road' })).toEqual([BANER]);
  const unnamed = { key: '', name: 'Aundh' };
  expect(withAreaAdded([unnamed], unnamed)).toHaveLength(2);
});
