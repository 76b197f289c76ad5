import { line, recipeOf } from '../../../tests/recipes';
import type { BookingShortage } from './bookings';
import { bookingNeeds, toProductionPlan, withNeeds } from './planDraft';
import { newEntry, setLineQty } from './planScaling';
import { laterDays, readyChoices, timeChoicesOn } from './readyBy';

const at = (time: string): number => Date.parse(`2026-12-18T${time}:00+05:30`);
afterEach(() => jest.useRealTimers());

test.each([
  ['10:30', 'Aaj 12 baje, Aaj 2 baje, Aaj 4 baje, Aaj 6 baje, Aaj 8 baje, '],
  ['11:05', 'Aaj 2 baje, Aaj 4 baje, Aaj 6 baje, Aaj 8 baje, '],
  ['19:00', ''],
])('the due times offered at %s', (time, today) => {
  expect(
    readyChoices(at(time))
      .map(({ text }) => text)
      .join(', '),
  ).toBe(`1 ghante mein, ${today}Kal 10 am, Kal 2 baje, Kal 6 baje`);
});

test('the days after tomorrow are offered for two weeks, also across the end of a year', () => {
  const days = laterDays(at('23:45'));
  expect(days.slice(0, 2)).toEqual([
    { key: '2026-12-20', text: 'Parso · 20' },
    { key: '2026-12-21', text: 'Mon, 21 Dec' },
  ]);
  expect(days.at(-1)).toEqual({ key: '2027-01-01', text: 'Fri, 1 Jan' });
  expect(timeChoicesOn('2026-12-20')[0]).toEqual({ key: '2026-12-20 10:00', text: '10 am' });
});

test.each([
  ['in an hour', '', '2026-12-18 17:10', 'high'],
  ['soon', '2026-12-18 18:00', '2026-12-18 18:00', 'high'],
  ['in the evening', '2026-12-18 20:00', '2026-12-18 20:00', 'normal'],
  ['what was chosen for an earlier plan and lies behind', '2026-12-18 11:00', '2026-12-18 17:10', 'high'],
])('the due time and priority of a plan wanted %s', (_name, readyBy, ready_by, priority) => {
  jest.useFakeTimers({ now: at('16:10') });
  const options = { lane: 'factory' as const, readyBy, staffIds: [21], cookMins: 45 };
  expect(toProductionPlan([], options)).toEqual({
    lane: 'factory',
    priority,
    staff_id: null,
    staff_ids: [21],
    ready_by,
    cook_mins: 45,
    notes: '[EST:45m]',
    batches: [],
  });
  const own = toProductionPlan([], { ...options, lane: 'shop' });
  expect(own).toMatchObject({ lane: 'shop', staff_ids: [] });
  expect(own).not.toHaveProperty('ready_by');
});

test('what bookings need is rounded up to 100 g and added to the plan', () => {
  const katli = recipeOf(5, line(1, 2));
  const peda = { ...recipeOf(8, line(1, 1)), id: 302, quality_id: 1002 };
  const missing = (quality_id: string | number, to_make_kg: unknown) =>
    ({ quality_id, to_make_kg, making_kg: 0, share: 1 }) as BookingShortage;
  const needs = bookingNeeds(
    [missing('1001', '2.31'), missing(1002, 1.1), missing(1003, 4), missing(1001, 0)],
    [katli, peda],
  );
  expect(needs.map(({ qty }) => qty)).toEqual([2.4, 1.1]);
  // What is already being made or planned is not added again.
  const inHand = { ...missing(1001, 12), making_kg: 10 };
  expect(bookingNeeds([inHand], [katli]).map(({ qty }) => qty)).toEqual([2]);
  expect(bookingNeeds([inHand], [katli], withNeeds([], [{ recipe: katli, qty: 2 }]))).toEqual([]);
  // 8% of each batch become another grade.
  const cut = { ...missing(1001, 51), share: 0.92 };
  expect(bookingNeeds([cut], [katli]).map(({ qty }) => qty)).toEqual([55.5]);
  expect(bookingNeeds([cut], [katli], withNeeds([], [{ recipe: katli, qty: 55.5 }]))).toEqual([]);
  // With 30 kg per run, the rounded number of runs gives 99.999.
  const large = { ...recipeOf(30, line(1, 10)), quality_id: 1003 };
  const hundred = withNeeds([], [{ recipe: large, qty: 100 }]);
  expect(bookingNeeds([missing(1003, 100)], [large], hundred)).toEqual([]);
  const custom = setLineQty(newEntry(peda, 3), 1, 5);
  expect(withNeeds([custom], needs).map(({ recipe, output }) => [recipe.id, output])).toEqual([
    [302, 25.1],
    [301, 2.4],
  ]);
});
