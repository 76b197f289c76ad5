import type { BillSaveInput } from '../../foundation/records/saleRecords';

/** A bill that the back office has taken, as this phone knows it. */
export type BookedBill = {
  id: number;
  no: string;
  at: string;
  bill: BillSaveInput;
  /** When its answer came, by `performance.now()`. */
  heardAt: number;
};

/** Of this run of the app, the latest first. */
let booked: BookedBill[] = [];
const idOfTemporary = new Map<number, number>();

export function noteBooked(bill: Omit<BookedBill, 'heardAt'>): void {
  booked = [{ ...bill, heardAt: performance.now() }, ...booked.filter(({ id }) => id !== bill.id)];
}

/**
 * A list of the back office can be older than the latest sales. Answers those; what it holds is forgotten, and so is
 * what a list lacks that was asked for later: somebody has deleted it.
 */
export function bookedSince(list: { id: number }[], askedAt = -Infinity): BookedBill[] {
  const newest = Math.max(0, ...list.map(({ id }) => id));
  booked = booked.filter(({ id, heardAt }) => id > newest && heardAt > askedAt);
  return booked;
}

/** A bill that waited under a temporary id is known by another one now. */
export function noteNewId(temporary: number, id: number): void {
  idOfTemporary.set(temporary, id);
}

/** The id of a bill for whoever may still hold its temporary one. */
export function currentId(billId: number): number {
  const next = idOfTemporary.get(billId);
  return next === undefined ? billId : currentId(next);
}
