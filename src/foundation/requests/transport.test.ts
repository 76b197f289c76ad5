import { netStatus } from './netStatus';
import { salesPost } from './transport';
import { keepToken } from '../session/token';

test('posts an action', async () => {
  await keepToken(office.tokenFor(1));
  expect(await salesPost('kq_get_availability')).toMatchObject({ shop_status: 'auto' });
  expect(netStatus.isOnline()).toBe(true);
  office.faults.add({ kind: 'drop' });
  await expect(salesPost('kq_get_availability')).rejects.toThrow('fetch failed');
  expect(netStatus.isOnline()).toBe(false);
});
