import { parseFactoryBatch } from '../../foundation/records/factoryBatch';
import type { Recipe } from '../recipeBook/recipes';
import { batchMaterials } from './batchMaterials';
import { formatStopwatch, getDurationFormatted } from './clockTexts';

test("the back office's times are read in India's time zone", () => {
  const now = Date.parse('2025-03-05T14:30:09+05:30');
  expect(
    ['2025-03-01 10:25:00', '2025-03-05T14:30', '2025-03-05 15:00', '', 'soon'].map((since) =>
      formatStopwatch(since, now),
    ),
  ).toEqual(['100:05:09', '00:00:09', '00:00:00', '00:00:00', '00:00:00']);
  expect([
    getDurationFormatted('2025-03-05 10:00', '2025-03-05 11:25:59'),
    getDurationFormatted('2025-03-05 10:00', '2025-03-05 10:07'),
    getDurationFormatted('2025-03-05 10:00', '2025-03-05 09:00'),
    getDurationFormatted(null, '2025-03-05 09:00'),
  ]).toEqual(['1 hr 25 min', '7 min', '0 min', '']);
});

test('a batch without ingredients of its own takes those of its recipe, scaled to the planned quantity', () => {
  const recipe = {
    yield_qty: 10,
    items: [{ quality_id: 1, ingredient_name: 'Besan', quality_name: '', qty_kg: 2, image: '' }],
  } as unknown as Recipe;
  const planned = (output_qty: number) =>
    batchMaterials(parseFactoryBatch({ id: 1, output_qty }), recipe)[0]?.qty_kg;
  expect([planned(25), planned(0), planned(0.002)]).toEqual([5, 2, 0.0004]);
  const own = parseFactoryBatch({ id: 1, output_qty: 25, ingredients: [{ item_name: 'Sugar', qty_kg: 1 }] });
  expect(batchMaterials(own, recipe)).toMatchObject([{ ingredient_name: 'Sugar', qty_kg: 1 }]);
});
