import { changesOf, parseSlides, priceExample } from './storeSettings';

test.each([
  ['["Fresh today", 5, ""]', ['Fresh today', '5', '']],
  ['Fresh today, , Free delivery', ['Fresh today', 'Free delivery']],
  ['"Fresh today"', ['"Fresh today"']],
  [undefined, []],
])('%s holds the slides %j', (stored, slides) => expect(parseSlides(stored)).toEqual(slides));

test('only what is different is stored, amounts without the commas that people type', () => {
  const settings = { promo_text: 'Fresh', pay_cod_enabled: '1', text_slides: 'One, Two' };
  expect(changesOf(settings, { promo_text: 'Fresh', pay_cod_enabled: '1', footer_text: '' }, null)).toEqual(
    {},
  );
  expect(changesOf(settings, {}, ['One', ' Two ', ' '])).toEqual({});
  expect(changesOf(settings, { promo_text: '1,000 sold' }, ['शुद्ध घी'])).toEqual({
    promo_text: '1,000 sold',
    text_slides: '["शुद्ध घी"]',
  });
  expect(changesOf(settings, { cod_min_order: '1,000', online_min_order: 'none' }, [])).toEqual({
    cod_min_order: '1000',
    online_min_order: 'none',
    text_slides: '[]',
  });
});

test.each([
  ['7.5', '', '538'],
  ['7.5', '5', '540'],
  ['7.5', 'none', '537.5'],
  ['0', '1', ''],
  ['some', '1', ''],
])('a markup of %s%% rounded to "%s" shows %s', (web_markup_percent, web_markup_round, price) =>
  expect(priceExample({ web_markup_percent, web_markup_round })).toBe(
    price && `₹500 in the shop shows as ₹${price} on the website`,
  ),
);
