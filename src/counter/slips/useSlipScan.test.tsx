import { act, renderHook, waitFor } from '@testing-library/react-native';
import { fetchPosCatalog } from '../../catalogue/catalogue';
import { subscribeAlert } from '../../foundation/alerts/alertStore';
import type { PosCatalog } from '../../foundation/records/catalogRecords';
import { loginWithPin, logout } from '../../foundation/session/session';
import { keepToken } from '../../foundation/session/token';
import { haptics } from '../../platform/haptics';
import { photos } from '../../platform/photos';
import { usePOSStore } from '../cart/cartStore';
import { useSlipScan } from './useSlipScan';

const store = usePOSStore.getState();
const heard: string[] = [];

beforeAll(() => {
  subscribeAlert(({ visible, title, message }) => visible && heard.push(`${title}: ${message}`));
});
beforeEach(() => {
  jest.spyOn(photos, 'take').mockResolvedValue('data:image/jpeg;base64,c2xpcA==');
});

async function openCounter(catalogue?: Pick<PosCatalog, 'products'>) {
  await keepToken(office.tokenFor(1));
  const { products } = catalogue ?? (await fetchPosCatalog(true));
  store.resetStore();
  heard.length = 0;
  const onLoaded = jest.fn();
  const hook = await renderHook(
    ({ isBusy }: { isBusy: boolean }) => useSlipScan({ products, isBusy, onLoaded }),
    {
      initialProps: { isBusy: false },
    },
  );
  return { ...hook, onLoaded, scan: () => act(() => hook.result.current.scan()) };
}

test('a scanned slip fills a bill, and lines that were not recognised are listed', async () => {
  const { scan, onLoaded } = await openCounter();
  await scan();
  expect(store.getActiveCustomer().name).toBe('Kiran Jadhav');
  expect(onLoaded).toHaveBeenCalledTimes(1);
  expect(heard).toEqual([expect.stringMatching(/^2 item cart mein: .*\nSpecial farsan mix 1000g x1$/)]);
});

test('a slip without any recognised line is not reported as a success', async () => {
  const success = jest.spyOn(haptics, 'success');
  const { scan } = await openCounter({ products: [] });
  await scan();
  expect(heard).toEqual([expect.stringMatching(/^0 item cart mein: /)]);
  expect(success).not.toHaveBeenCalled();
});

test('a slip is not taken for a duplicate if the back office sends flags as text', async () => {
  const { scan, onLoaded } = await openCounter();
  const text = '{"success":true,"data":{"is_potential_duplicate":"0"}}';
  office.faults.add({ on: 'kq_scan_slip', kind: 'text', text });
  await scan();
  expect(onLoaded).toHaveBeenCalled();
  expect(heard).toEqual([]);
});

test('a scanned slip waits until the open sheet is closed', async () => {
  const { result, rerender, onLoaded } = await openCounter();
  const answer = office.faults.hold('kq_scan_slip');
  const before = store.getActiveBill();
  await act(() => void result.current.scan());
  await waitFor(() => expect(result.current.isReading).toBe(true));
  await rerender({ isBusy: true });
  await act(async () => {
    answer();
    await new Promise((resolve) => setTimeout(resolve, 100));
  });
  expect(store.getActiveBill()).toBe(before);
  await rerender({ isBusy: false });
  await waitFor(() => expect(onLoaded).toHaveBeenCalled());
  expect(result.current.isReading).toBe(false);
});

test('reports a missing camera permission and a slip that cannot be read', async () => {
  const { scan, result } = await openCounter();
  jest.spyOn(photos, 'requestPermission').mockResolvedValueOnce(false);
  await scan();
  office.faults.add({ on: 'kq_scan_slip', kind: 'refuse', error: 'Photo dhundhli hai' });
  await scan();
  expect(heard).toEqual([
    'Camera: Slip scan ke liye camera permission chahiye.',
    'Slip nahi padh paaye: Photo dhundhli hai',
  ]);
  expect(store.getItemsCount()).toBe(0);
  expect(result.current.isReading).toBe(false);
});

test('a slip is dropped if its salesman has signed out meanwhile', async () => {
  const [, , salesman] = office.shop.staff;
  await loginWithPin(salesman!.mobile, salesman!.pin);
  const { result, unmount } = await openCounter();
  const answer = office.faults.hold('kq_scan_slip');
  const scanning = result.current.scan();
  await waitFor(() => expect(office.faults.held).toBe(1));
  await unmount();
  await logout();
  answer();
  await scanning;
  expect(store.getActiveBill().cart).toEqual([]);
});
