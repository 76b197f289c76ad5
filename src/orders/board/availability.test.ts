import { keepToken } from '../../foundation/session/token';
import { getShopAvailability, setShopAvailabilityControls, setShopRushHour } from './availability';

beforeEach(() => keepToken(office.tokenFor(1)));

it('changes one of the shop’s switches and leaves the others as they are', async () => {
  expect(await setShopRushHour(true)).toBe(true);
  expect(await setShopAvailabilityControls({ shop_status: 'closed' })).toBe(true);
  expect(await getShopAvailability()).toMatchObject({
    is_rush_hour: 1,
    local_instant_enabled: 1,
    shop_status: 'closed',
  });
  office.faults.add({ on: 'kq_set', kind: 'text', text: '{"success":true,"data":null}' });
  expect(await setShopRushHour(false)).toBe(true);
});

it('reports that a switch could not be changed or read', async () => {
  const warned = jest.spyOn(console, 'warn').mockImplementation(() => {});
  office.faults.add({ kind: 'refuse', error: 'Only the owner may close the shop.' });
  expect(await setShopAvailabilityControls({ shop_status: 'closed' })).toBe(false);
  expect(await getShopAvailability()).toBeNull();
  expect(warned).toHaveBeenLastCalledWith(
    '[sales] getShopAvailability error:',
    'Only the owner may close the shop.',
  );
});
