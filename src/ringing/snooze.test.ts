import { parseFactoryBatch } from '../foundation/records/factoryBatch';
import { mapOrderRow } from '../foundation/records/orderRecords';
import { scheduledNotifications } from '../platform/pushes.web';
import { scheduleBatchSnoozeReminder, scheduleOrderSnoozeReminder } from './snooze';

const waiting = (): unknown[] =>
  [...scheduledNotifications.values()].map(({ order_id, batch_no }) => order_id ?? batch_no);

test('a snoozed order or batch gets one reminder, and none once somebody has accepted it', async () => {
  const order = mapOrderRow({ id: 7200, total_amount: 1680, status: 'pending' });
  const batch = parseFactoryBatch({
    id: 801,
    batch_no: 'B-801',
    product_name: 'Kaju Katli',
    status: 'queued',
  });
  for (const _ of [1, 2]) await scheduleOrderSnoozeReminder(order);
  await scheduleBatchSnoozeReminder(batch, 5);
  expect(waiting()).toEqual(['7200', 'B-801']);
  await scheduleOrderSnoozeReminder({ ...order, status: 'preparing' });
  await scheduleBatchSnoozeReminder({ ...batch, status: 'accepted' });
  expect(waiting()).toEqual([]);
});
