import type { BillSaveInput } from '../../foundation/records/saleRecords';

/** A bill that the back office has taken, as this phone knows it. */
export type BookedBill = { id: number; no: string; at: string; bill: BillSaveInput };

/** Of this run of the app, the latest first. */
let booked: BookedBill[] = [];
const idOfTemporary = new Map<number, number>();

export function noteBooked(bill: BookedBill): void {
  booked = [bill, ...booked.filter(({ id }) => id !== bill.id)];
}

/** A list of the back office can be older than the latest sales. Answers those; what it holds is forgotten. */
export function bookedSince(list: { id: number }[]): BookedBill[] {
  const newest = Math.max(0, ...list.map(({ id }) => id));
  booked = booked.filter(({ id }) => id > newest);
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
