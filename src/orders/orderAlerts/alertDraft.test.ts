import {
  type AlertDraft,
  alertDraftOf,
  allAlertModes,
  hasAlertChanges,
  movedInRingOrder,
  ringingStaffIds,
  staffByRingOrder,
  withAlertMode,
} from './alertDraft';
import type { AlertStaff, NotifySettings } from './orderAlertsClient';

const person = (id: number, mode: string): AlertStaff => ({
  id,
  name: `Staff ${id}`,
  role: 'staff',
  app_version: '',
  has_token: true,
  notifies: true,
  modes: { new_order: mode, order_alert: 'quiet' },
});

const settings: NotifySettings = {
  ring: { timeout_sec: 75, rounds: 2, open_delay_min: 0 },
  staff: [person(1, 'ring'), person(2, 'quiet'), person(3, 'ring'), person(4, 'ring')],
  events: [],
};

const start = alertDraftOf(settings);
const newOrder = (id: number, mode: string) => (draft: AlertDraft) =>
  withAlertMode(draft, id, 'new_order', mode);

test.each<[string, ((draft: AlertDraft) => AlertDraft)[], number[], boolean]>([
  ['who newly rings comes last', [newOrder(2, 'ring')], [1, 3, 4, 2], true],
  ['who stops ringing leaves the others their turns', [newOrder(1, 'off')], [3, 4], true],
  ['who rings again comes last', [newOrder(1, 'quiet'), newOrder(1, 'ring')], [3, 4, 1], true],
  ['the last one rings again in the same place', [newOrder(4, 'off'), newOrder(4, 'ring')], [1, 3, 4], false],
  ['ringing twice moves nobody', [newOrder(1, 'ring')], [1, 3, 4], false],
  ['one turn earlier', [(draft) => movedInRingOrder(draft, 4, -1)], [1, 4, 3], true],
  [
    'there and back',
    [(draft) => movedInRingOrder(draft, 1, 1), (draft) => movedInRingOrder(draft, 1, -1)],
    [1, 3, 4],
    false,
  ],
  ['nobody is before the first', [(draft) => movedInRingOrder(draft, 1, -1)], [1, 3, 4], false],
  ['nobody is behind the last', [(draft) => movedInRingOrder(draft, 4, 1)], [1, 3, 4], false],
  ['who does not ring has no turn', [(draft) => movedInRingOrder(draft, 2, 1)], [1, 3, 4], false],
  [
    'the first to ring at all',
    [1, 3, 4].map((id) => newOrder(id, 'off')).concat(newOrder(2, 'ring')),
    [2],
    true,
  ],
  [
    'a mode that somebody had none of',
    [(draft) => withAlertMode(draft, 2, 'order_cancelled', 'off')],
    [1, 3, 4],
    true,
  ],
  ['another time', [(draft) => ({ ...draft, ring: { ...draft.ring, rounds: 3 } })], [1, 3, 4], true],
])('%s', (_name, steps, ringing, changed) => {
  const draft = steps.reduce((before, step) => step(before), start);
  expect(ringingStaffIds(draft)).toEqual(ringing);
  expect(hasAlertChanges(settings, draft)).toBe(changed);
  expect(staffByRingOrder('new_order', settings, draft)).toHaveLength(4);
});

test('all modes of all staff are sent', () => {
  const changes = allAlertModes(newOrder(2, 'off')(start));
  expect(changes).toHaveLength(8);
  expect(changes[2]).toEqual({ staff_id: 2, event: 'new_order', mode: 'off' });
});
