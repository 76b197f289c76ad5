import * as examples from '../../../tests/examples';
import { keyValue } from '../../platform/keyValue';
import type { PosCatalog } from '../records/catalogRecords';
import { offlineBillingStorage as storage } from './billingStorage';

beforeEach(async () => {
  for (const key of ['@kvr_offline_bills_queue', '@kvr_offline_prints_queue']) await keyValue.remove(key);
});
afterEach(() => jest.restoreAllMocks());

test('a bill that the phone cannot store is no saved bill, and those already queued survive', async () => {
  const queued = await storage.enqueueOfflineBill({ ...examples.soldBill, clientRef: 'kvr-1' });
  expect(queued).toEqual({
    bill_id: expect.any(Number),
    bill_no: expect.stringMatching(/^OFF-\d{4}$/),
    is_offline: true,
  });
  expect(await storage.enqueueOfflineBill({ ...examples.soldBill, clientRef: 'kvr-1' })).toEqual(queued);
  for (const operation of ['get', 'set'] as const) {
    jest.spyOn(keyValue, operation).mockRejectedValueOnce(new Error('disk'));
    await expect(storage.enqueueOfflineBill({ ...examples.soldBill, clientRef: 'kvr-2' })).rejects.toThrow(
      'disk',
    );
  }
  expect(await storage.getOfflineBills()).toMatchObject([{ clientRef: 'kvr-1', tempId: queued.bill_id }]);
});

test('an empty catalogue does not replace the copy', async () => {
  const catalogue = { products: [{ id: 1 }] } as PosCatalog;
  await storage.saveCatalogCache(catalogue);
  await storage.saveCatalogCache({ ...catalogue, products: [] });
  expect(await storage.getCatalogCache()).toEqual(catalogue);
});
