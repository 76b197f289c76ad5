import { normalizeProductInfo } from './productInfo';
import { parseMasterUnits, parseProductDetail, parseProductList, type ProductRecord } from './productRecords';

const grade = { id: 11, quality_name: 'Premium', price_per_kg: '640', stock_kg: '2.5' };

test.each<[string, object, Partial<ProductRecord>]>([
  [
    'a rate of 0 gives way to the first grade, not the lowest',
    { main_price: '0', qualities: [{ price_per_kg: 120 }, { price_per_kg: 90 }] },
    { main_price: 120 },
  ],
  ['its own stock counts, also 0', { main_stock: 0, qualities: [grade] }, { main_stock: 0 }],
  ['without one the grades add up', { qualities: [grade, grade] }, { main_stock: 5 }],
  [
    'grades as JSON',
    { qualities_json: JSON.stringify([grade]) },
    { main_price: 640, qualities: [expect.objectContaining({ price_per_kg: 640 })] },
  ],
  [
    'grades with shorter names for their fields',
    { qualities: [{ name: 'Premium', price: '640' }] },
    { main_price: 640, qualities: [expect.objectContaining({ quality_name: 'Premium' })] },
  ],
  ['grades that cannot be read', { qualities_json: '[{' }, { qualities: [], main_price: 0, main_stock: 0 }],
  ['a barcode as a number', { barcode: 8904321 }, { barcode: '8904321' }],
  [
    'nothing at all',
    {},
    { barcode: null, unit: 'Kg', gst_percent: null, status: 1, web_visible: 1, image: '' },
  ],
  [
    'no tax, switched off',
    { gst_percent: 0, status: '0', web_visible: 0 },
    { gst_percent: 0, status: 0, web_visible: 0 },
  ],
])('a row of the list: %s', (_name, row, expected) => {
  expect(parseProductList({ products: [row] }).products[0]).toMatchObject(expected);
});

test('a full record gives each grade its own picture', () => {
  const gallery = [{ url: 'whole.webp' }, { url: 'premium.webp', quality_id: '11' }];
  const { qualities, templates } = parseProductDetail({
    qualities: [{ ...grade, stock_kg: undefined, stock: 3 }, { id: 0 }],
    gallery,
    templates: [{ weight: null, extra: '15' }],
  });
  expect(qualities.map(({ image_url, stock_kg }) => [image_url, stock_kg])).toEqual([
    [`${office.url}/media/uploads/premium.webp`, 3],
    [undefined, 0],
  ]);
  expect(templates).toEqual([{ weight: '', unit: 'Box', extra: 15 }]);
});

test('units in use, the most used first', () => {
  const unit = (name: string, usage_count: number, status: unknown = '1') => ({ name, usage_count, status });
  const rows = [unit('Pcs', 5), unit('Box', 5), unit('Kg', 9), unit('Tola', 20, 0), unit('', 30)];
  expect(parseMasterUnits(rows).map(({ name }) => name)).toEqual(['Kg', 'Box', 'Pcs']);
});

test('a unit whose flags are sent as booleans', () => {
  const [unit] = parseMasterUnits([{ name: 'Kg', is_weight: true, status: true }]);
  expect(unit?.is_weight).toBe(1);
});

test('label details, whichever way they are stored', () => {
  const empty = normalizeProductInfo(null);
  expect(empty).toMatchObject({ long_description: '', benefits: [], is_veg: true, shelf_life_days: '' });
  expect(Object.values(empty.nutrition)).toEqual(Array(13).fill(''));
  const details = {
    is_veg: '0',
    benefits: '["Rich in fibre"]',
    keywords: 'no list',
    shelf_life_days: 90,
    serving_size_g: '2.50',
    protein_g: '05',
  };
  expect(normalizeProductInfo(details, { description: 'Soft and fresh' })).toMatchObject({
    long_description: 'Soft and fresh',
    is_veg: false,
    benefits: ['Rich in fibre'],
    keywords: [],
    shelf_life_days: '90',
    serving_size_g: '2.5',
    nutrition: { protein_g: '5', energy_kcal: '' },
  });
});
