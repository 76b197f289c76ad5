import { serverTime } from '../../foundation/texts/time';
import { parseFactoryBatch } from '../../foundation/records/factoryBatch';
import { type FloorRow, floorRows } from './floorRows';

/** Early in the day in India, while it is still the day before in the time zone of the tests. */
const NOW = Date.parse('2026-12-25T00:30:00+05:30');
const MINUTE = 60_000;
const at = (minutes: number): string => serverTime(NOW + minutes * MINUTE);

const rowText = (row: FloorRow): string => {
  if (row.kind === 'accept all') return `accept all ${row.waiting}`;
  return row.kind === 'batch' ? `${row.batch.id} ${row.due || row.cookedMins}` : row.text;
};
const list = (...batches: object[]): string[] =>
  floorRows(
    batches.map((batch, nth) => parseFactoryBatch({ id: nth + 1, ...batch })),
    NOW,
  ).map(rowText);

beforeEach(() => void jest.spyOn(Date, 'now').mockReturnValue(NOW));

test('nothing to make', () => {
  const stopped = { status: 'cancelled', cancelled_at: at(-5) };
  const madeYesterday = { status: 'completed', completed_at: '2026-12-24 23:59' };
  expect(list(stopped, madeYesterday)).toEqual(['Banana hai', 'Abhi kuch banana baaki nahi. 👍']);
});

test('late batches come first, then the others by due time, then later days and completed batches', () => {
  expect(
    list(
      { status: 'queued' },
      { status: 'queued', ready_by: '2026-12-25 18:00' },
      { status: 'accepted', ready_by: at(-25), is_late: 1 },
      { status: 'running', ready_by: '2026-12-26 09:00', preparing_at: at(-35) },
      { status: 'accepted', ready_by: at(-125), is_late: '1' },
      { status: 'queued', ready_by: '2026-12-27 10:00' },
      { status: 'accepted', ready_by: '2026-12-26 10:00' },
      { status: 'queued', ready_by: '2026-12-26 12:00' },
      { status: 'done', completed_at: at(-20), ready_by: at(5) },
    ),
  ).toEqual([
    'Banana hai · 5 (2 late)',
    'accept all 2',
    '5 Late · 2 ghante — 24 Dec 10:25 pm tak chahiye',
    '3 Late · 25 min — 12:05 am tak chahiye',
    '2 6:00 pm tak chahiye',
    '4 Kal 9:00 am tak chahiye',
    '1 0',
    'Aage ke batch · 3',
    'Kal · Sat, 26 Dec',
    '7 Kal 10:00 am tak chahiye',
    '8 Kal 12:00 pm tak chahiye',
    'Sun, 27 Dec',
    '6 27 Dec 10:00 am tak chahiye',
    'Aaj bane · 1',
    '9 0',
  ]);
});
