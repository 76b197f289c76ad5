import { serverTime } from '../../foundation/texts/time';
import {
  getBatchElapsed,
  getBatchEstMins,
  getBatchTimeStatus,
  getQueuedWaitingMins,
  withEstimate,
  withoutEstimate,
} from './batchTimes';
import { dueDayLabel, whenLabel } from './dueLabels';
import { type FactoryBatch, parseFactoryBatch } from '../../foundation/records/factoryBatch';

const batch = (fields: Partial<FactoryBatch>): FactoryBatch => ({
  ...parseFactoryBatch({ id: 1 }),
  ...fields,
});

/** Early in the day in India, while it is still the day before in the time zone of the tests. */
const NOW = Date.parse('2026-12-25T00:30:00+05:30');
const ago = (minutes: number): string => serverTime(NOW - minutes * 60_000);

beforeEach(() => void jest.spyOn(Date, 'now').mockReturnValue(NOW));

test.each<[number, Partial<FactoryBatch>]>([
  [45, { cook_mins: 0, preparation_time_mins: 45, notes: '[EST:30m]' }],
  [30, { notes: 'Rush [est:30m]' }],
  [120, { notes: '[EST:0m]' }],
])('%i minutes are estimated', (minutes, fields) => expect(getBatchEstMins(batch(fields))).toBe(minutes));

test('the estimated time is kept in front of the notes', () => {
  expect(withoutEstimate('[est:90M] less ghee')).toBe('less ghee');
  expect([withEstimate(' less ghee ', 45), withEstimate('', 45)]).toEqual([
    '[EST:45m] less ghee',
    '[EST:45m]',
  ]);
});

test.each<[number, number, string, string, number, boolean]>([
  [45, 30, 'cooking_early', 'Cooking: 30m / 45m (15m left)', 67, false],
  [45, 33, 'finishing_soon', 'Finishing: 33m / 45m (12m left)', 73, true],
  [120, 135, 'ready_to_complete', 'Ready to Weigh: 135m (Target: 120m)', 113, true],
  [120, 136, 'overdue', 'Overdue: 136m (+16m)', 113, true],
  [120, 300, 'overdue', 'Overdue: 300m (+180m)', 200, true],
  [2, 2, 'cooking_early', 'Cooking: 2m / 2m (0m left)', 100, false],
])(
  '%i minutes planned, %i passed',
  (cook_mins, passed, state, statusLabel, progressPct, canStaffComplete) => {
    const status = getBatchTimeStatus(batch({ cook_mins, preparing_at: ago(passed) }));
    expect(status).toMatchObject({ state, statusLabel, progressPct, canStaffComplete, elapsedMins: passed });
  },
);

test('the earliest minute at which a batch can be completed', () => {
  expect(
    [4, 10, 11, 120].map((cook_mins) => getBatchTimeStatus(batch({ cook_mins })).minAllowedMins),
  ).toEqual([3, 8, 8, 90]);
});

test('the elapsed time counts from the start, or else from the acceptance, and is never negative', () => {
  const elapsed = (fields: Partial<FactoryBatch>) => getBatchElapsed(batch(fields)).elapsedSecs;
  expect([
    elapsed({}),
    elapsed({ preparing_at: ago(-5), accepted_at: ago(5) }),
    elapsed({ preparing_at: 'soon', accepted_at: ago(5) }),
  ]).toEqual([0, 0, 300]);
  expect(['', ago(-5), ago(7.9)].map((since) => getQueuedWaitingMins(since))).toEqual([0, 0, 7]);
});

test("days are shown in India's time", () => {
  expect(
    ['2026-12-25 18:05', '2026-12-26 10:00', '2026-12-27 00:00', null].map((due) => whenLabel(due)),
  ).toEqual(['6:05 pm', 'Kal 10:00 am', '27 Dec 12:00 am', '']);
  expect(['2026-12-26 10:00', '2026-12-27 00:00', ''].map((due) => dueDayLabel(due))).toEqual([
    'Kal · Sat, 26 Dec',
    'Sun, 27 Dec',
    'Bina date',
  ]);
});
