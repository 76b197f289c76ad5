import type { Row } from '../foundation/records/rows';
import { mapOrderRow } from '../foundation/records/orderRecords';
import { dropOf } from './drops';
import { howItEnded } from './runsInDoubt';

const IMRAN = { id: 31, name: 'Imran Shaikh' };

const order = (id: number, rider?: number) =>
  mapOrderRow({
    id,
    order_no: `KVR-${id}`,
    status: rider ? 'dispatched' : 'ready',
    delivery_boy_id: rider,
  } as Row);

test.each([
  ['all with its rider', [IMRAN.id, IMRAN.id, IMRAN.id], 'out'],
  ['one that a colleague has sent with him, and two that wait', [IMRAN.id, undefined, undefined], 'not sent'],
  ['none that wait, and one with somebody else', [IMRAN.id, 32, IMRAN.id], null],
  ['none that are known any more', [], null],
])('a run that nobody answered to and that has %s', (_, riders, ended) => {
  const drops = [1, 2, 3].map((id) => dropOf(order(id)));
  const orders = riders.map((rider, index) => order(index + 1, rider));
  expect(howItEnded({ rider: IMRAN, drops, at: 0 }, orders)).toBe(ended);
});
