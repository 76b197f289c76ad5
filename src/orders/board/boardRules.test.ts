import type { Row } from '../../foundation/records/rows';
import { mapOrderRow, type Order } from '../../foundation/records/orderRecords';
import { type BoardFilter, countOrders, listedOrders, staffLoad } from './boardRules';

const orders = (...rows: Row[]): Order[] => rows.map((row, nth) => mapOrderRow({ id: nth + 1, ...row }));

const shop = orders(
  { status: 'pending', source: 'website', customer_name: 'Sunita Sharma', delivery_address: '9, Laxmi Road' },
  {
    status: 'confirmed',
    source: 'pos',
    customer_mobile: '9822039595',
    receiver_name: 'Maria',
    receiver_mobile: '9811111111',
    assigned_staff_name: 'Kavita',
  },
  { status: 'preparing', source: 'whatsapp', accepted_by: '3', assigned_staff_name: 'Suresh' },
  { status: 'ready', source: 'subscription', assigned_to: 3, assigned_staff_name: 'Suresh' },
  { status: 'rider_arrived', source: 'website', assigned_staff_name: 'Anita' },
  { status: 'delivered', source: 'website', accepted_by: 3, assigned_staff_name: 'Suresh' },
  { status: 'picked_up', source: 'website', order_no: 'KVR-77' },
  { status: 'cancelled', source: 'website' },
);

test('an order at the door is open, but in none of the counts', () => {
  expect(countOrders(shop, 3)).toEqual({
    pending: 2,
    preparing: 1,
    ready: 1,
    out: 0,
    delivered: 2,
    active: 4,
    mine: 3,
  });
  expect(countOrders(shop, 0).mine).toBe(0);
  expect(staffLoad(shop)).toEqual({
    people: [
      { name: 'Suresh', orders: 2 },
      { name: 'Kavita', orders: 1 },
      { name: 'Anita', orders: 1 },
    ],
    unclaimed: 1,
  });
});

const all: BoardFilter = { bucket: 'active', channel: 'all', onlyMine: false, search: '' };

test.each<[Partial<BoardFilter>, number[]]>([
  [{}, [1, 2, 3, 4, 5]],
  [{ bucket: 'pending' }, [1, 2]],
  [{ bucket: 'delivered' }, [6, 7]],
  [{ channel: 'website' }, [1, 5]],
  [{ onlyMine: true }, [3, 4]],
  [{ search: '  ' }, [1, 2, 3, 4, 5]],
  [{ search: 'LAXMI' }, [1]],
  [{ search: 'sunita ' }, [1]],
  [{ search: 'sharma ' }, [1]],
  [{ search: '+91 98220' }, [2]],
  [{ search: '९८२२०३९५९५' }, [2]],
  [{ search: '039595' }, [2]],
  [{ search: 'maria' }, [2]],
  [{ bucket: 'delivered', search: 'kvr-7' }, [7]],
])('%p lists the orders %p', (filter, expected) => {
  expect(listedOrders(shop, { ...all, ...filter }, 3).map(({ id }) => id)).toEqual(expected);
});

test('as long as nobody is known, "mine" hides nothing', () => {
  expect(listedOrders(shop, { ...all, onlyMine: true }, 0)).toHaveLength(5);
});
