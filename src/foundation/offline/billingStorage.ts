import { keyValue } from '../../platform/keyValue';
import { PRINT_QUEUE_SECRET, PRINT_QUEUE_URL } from '../config';
import { keptValue } from '../storage/keptValue';
import { listenerSet } from '../turns/listenerSet';
import { orderedStore } from '../storage/orderedStore';
import { quietRequest, readText } from '../requests/transport';
import { parsed, recordIn } from '../records/rows';
import type { PosCatalog } from '../records/catalogRecords';
import type { BillPrint, BillSaveInput, OfflineBill, OfflinePrint, RecentBill } from '../records/saleRecords';
import { clock } from '../../platform/clock';

/** The record by which the shop's computer prints a bill. */
export type BillPrintJob = {
  type: string;
  source: 'pos_app_direct';
  id: number;
  /** Seconds since the epoch. */
  timestamp: number;
  data: Record<string, unknown>;
};

export type QueuedBill = { bill_id: number; bill_no: string; is_offline: true };

const CATALOGUE_KEY = '@kvr_pos_catalog_cache';
const RECENT_BILLS_KEY = '@kvr_recent_bills_cache';

const bills = orderedStore<OfflineBill>(
  '@kvr_offline_bills_queue',
  (bill) => typeof bill?.tempId === 'number' && Array.isArray(bill.cart) && bill.cart.every(Boolean),
  { content: 'the bills that wait to be sent' },
);
const prints = orderedStore<OfflinePrint>(
  '@kvr_offline_prints_queue',
  (print) => typeof print?.tempId === 'number' && typeof print.billId === 'number',
  { content: 'the prints that wait to be sent' },
);

/** The queue of bills has changed. */
export const onBillsQueued = listenerSet<[]>();

const warn = (operation: string, error: unknown): void =>
  console.warn(`[offlineBillingStorage] ${operation} error:`, error);

/** Makes a change that may fail: then it warns, leaves the stored value as it was and answers false. */
async function attempt(operation: string, change: () => Promise<unknown>): Promise<boolean> {
  try {
    await change();
    return true;
  } catch (error) {
    warn(operation, error);
    return false;
  }
}

const listOf = <T>(read: () => Promise<T[]>): Promise<T[]> => read().catch(() => []);

const without = <T extends { tempId: number }>(list: T[], tempId: number): T[] =>
  list.some((one) => one.tempId === tempId) ? list.filter((one) => one.tempId !== tempId) : list;

let lastId = 0;

/** The moment as an id, or the next free one: an id names one record, so that a removal takes no other. */
const newId = (): number => (lastId = Math.max(clock.now(), lastId + 1));

/** What the counter keeps on the phone so that it can go on selling without a connection. */
export const offlineBillingStorage = {
  saveCatalogCache: async (catalogue: PosCatalog): Promise<void> => {
    if (!catalogue.products?.length) return;
    await attempt('saveCatalogCache', () => keyValue.set(CATALOGUE_KEY, JSON.stringify(catalogue)));
  },

  getCatalogCache: async (): Promise<PosCatalog | null> => {
    try {
      return JSON.parse((await keyValue.get(CATALOGUE_KEY)) ?? 'null') as PosCatalog | null;
    } catch (error) {
      warn('getCatalogCache', error);
      return null;
    }
  },

  dropCatalogCache: async (): Promise<void> => {
    await attempt('dropCatalogCache', () => keyValue.remove(CATALOGUE_KEY));
  },

  getOfflineBills: (): Promise<OfflineBill[]> => listOf(bills.read),

  /** Throws when the phone cannot read the queue: bills that wait are not to look sent. */
  countOfflineBills: async (): Promise<{ pending: number; refused: number }> => {
    const queued = await bills.read();
    const refused = queued.filter(({ status }) => status === 'refused').length;
    return { pending: queued.length - refused, refused };
  },

  /** Throws when the phone cannot store the bill: nobody may take it for saved then. */
  enqueueOfflineBill: async (input: BillSaveInput, lastError?: string): Promise<QueuedBill> => {
    const isSame = (bill: OfflineBill): boolean => !!input.clientRef && bill.clientRef === input.clientRef;
    const queue = await bills.change((queued) => {
      if (queued.some(isSame)) return queued;
      const bill: OfflineBill = {
        ...input,
        tempId: -newId(),
        tempBillNo: `OFF-${1000 + Math.floor(Math.random() * 9000)}`,
        createdAt: new Date(clock.now()).toISOString(),
        status: 'pending',
        lastError,
      };
      return [...queued, bill];
    });
    onBillsQueued.tell();
    const { tempId, tempBillNo } = (queue.find(isSame) ?? queue.at(-1)) as OfflineBill;
    return { bill_id: tempId, bill_no: tempBillNo, is_offline: true };
  },

  /** Keeps with a bill why the back office did not book it. */
  noteOfflineBill: async (tempId: number, why: Pick<OfflineBill, 'status' | 'lastError'>): Promise<void> => {
    const isNews = (bill: OfflineBill): boolean =>
      bill.tempId === tempId && (bill.status !== why.status || bill.lastError !== why.lastError);
    await attempt('noteOfflineBill', () =>
      bills.change((queued) =>
        queued.some(isNews) ? queued.map((bill) => (isNews(bill) ? { ...bill, ...why } : bill)) : queued,
      ),
    );
    onBillsQueued.tell();
  },

  /** With the prints that wait for it. */
  removeOfflineBill: async (tempId: number): Promise<void> => {
    await attempt('removeOfflineBill', () => bills.change((queued) => without(queued, tempId)));
    const isOfBill = ({ billId }: OfflinePrint): boolean => billId === tempId;
    await attempt('removeOfflineBill', () =>
      prints.change((queued) =>
        queued.some(isOfBill) ? queued.filter((print) => !isOfBill(print)) : queued,
      ),
    );
    onBillsQueued.tell();
  },

  /** Hands a print job to the shop's computer past the back office; false when it did not arrive. */
  pushDirectToFirebase: async (job: BillPrintJob): Promise<boolean> => {
    if (!PRINT_QUEUE_SECRET) return false;
    const init = {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(job),
    };
    try {
      return await quietRequest(`${PRINT_QUEUE_URL}.json`, init, async (response) =>
        // A Wi-Fi's sign-in page says yes to anything; the queue names what it has taken.
        Boolean(response.ok && recordIn(parsed(await readText(response))).name),
      );
    } catch (error) {
      console.warn('[offlineBillingStorage] pushDirectToFirebase failed (offline):', error);
      return false;
    }
  },

  getOfflinePrints: (): Promise<OfflinePrint[]> => listOf(prints.read),

  /** Answers whether the phone could store it. */
  enqueueOfflinePrint: (print: BillPrint): Promise<boolean> => {
    const timestamp = Math.floor(clock.now() / 1000);
    return attempt('enqueueOfflinePrint', () =>
      prints.change((queued) => [...queued, { ...print, tempId: newId(), timestamp }]),
    );
  },

  removeOfflinePrint: async (tempId: number): Promise<void> => {
    await attempt('removeOfflinePrint', () => prints.change((queued) => without(queued, tempId)));
  },

  /** The prints that wait for a queued bill wait for the booked one from now on. Throws when that cannot be stored. */
  moveOfflinePrints: async (fromBillId: number, toBillId: number): Promise<void> => {
    await prints.change((queued) =>
      queued.some(({ billId }) => billId === fromBillId)
        ? queued.map((print) => (print.billId === fromBillId ? { ...print, billId: toBillId } : print))
        : queued,
    );
  },

  saveRecentBillsCache: async (list: RecentBill[]): Promise<void> => {
    if (!Array.isArray(list)) return;
    await attempt('saveRecentBillsCache', () => keyValue.set(RECENT_BILLS_KEY, JSON.stringify(list)));
  },

  getRecentBillsCache: async (): Promise<RecentBill[]> => {
    const list = await keptValue(RECENT_BILLS_KEY);
    return Array.isArray(list) ? (list as RecentBill[]) : [];
  },
};
