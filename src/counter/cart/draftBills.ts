import { inTurn } from '../../foundation/turns/inTurn';
import { ownerOfWork } from '../../foundation/session/session';
import { keyValue } from '../../platform/keyValue';
import type { OpenBill } from '../checkout/checkoutState';
import { clock } from '../../platform/clock';

const KEY = '@kvr_pos_draft_bills_v1';

export type OpenBills = { bills: OpenBill[]; activeBillId: string; nextBillIndex: number };

/** A slow write must never land after a newer one or a delete. */
const next = inTurn();

const isBill = (value: Partial<OpenBill> | null): boolean =>
  typeof value?.id === 'string' && Array.isArray(value.cart) && !!value.customer;

type Saved = Partial<OpenBills> & {
  /** Whose bills they are; empty when nobody was signed in. */
  staffId?: string;
};

/** What the phone has kept of the open bills, to be read by `openBillsIn`. Throws when the phone cannot say. */
export const readDraftBills = (): Promise<string | null> => next(() => keyValue.get(KEY));

/** The open bills as the app was left; null when there were none worth keeping, or somebody else's. */
export async function openBillsIn(text: string | null): Promise<OpenBills | null> {
  if (text === null) return null;
  const saved = JSON.parse(text) as Saved | null;
  if (!Array.isArray(saved?.bills) || !saved.bills.every(isBill)) throw new Error('no list of bills');
  const [first] = saved.bills;
  if (!first) return null;
  if (saved.staffId && saved.staffId !== (await ownerOfWork(saved.staffId))) return null;
  const active = saved.bills.find(({ id }) => id === saved.activeBillId) ?? first;
  const after = saved.bills.length + 1;
  return {
    bills: saved.bills,
    activeBillId: active.id,
    nextBillIndex: Math.max(after, Number(saved.nextBillIndex) || after),
  };
}

/** Whether losing a bill would lose somebody's work. */
export const holdsWork = ({ cart, customer, order_draft }: OpenBill): boolean =>
  cart.length > 0 || customer.id > 0 || customer.mobile !== '' || order_draft !== undefined;

async function store(write: () => Promise<void>): Promise<void> {
  try {
    await next(write);
  } catch (error) {
    console.warn('[posStore] Failed to persist draft bills:', error);
  }
}

export const deleteDraftBills = (): Promise<void> => store(() => keyValue.remove(KEY));

export const keepDraftBills = ({ bills, activeBillId, nextBillIndex }: OpenBills): Promise<void> =>
  bills.length <= 1 && !bills.some(holdsWork)
    ? deleteDraftBills()
    : store(async () => {
        const saved = {
          bills,
          activeBillId,
          nextBillIndex,
          savedAt: clock.now(),
          staffId: await ownerOfWork(),
        };
        await keyValue.set(KEY, JSON.stringify(saved));
      });
