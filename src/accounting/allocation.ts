import { rupees } from '../foundation/texts/amounts';
import { roundPaise } from '../foundation/texts/numbers';
import { readAmount, valueOr } from '../foundation/texts/typedInput';

/** A bill that is not fully paid. */
export type DueBill = { id: number; bill_no: string; created_at: string; balance: number };

/** The amount typed for each bill, keyed by bill id. */
export type Allocations = Record<string, string>;

/** The amount typed for a bill; 0 if the field is empty or not a number. */
const allocatedTo = (bill: DueBill, allocations: Allocations): number =>
  valueOr(readAmount(allocations[bill.id] ?? ''), 0);

/** The allocations as the back office expects them, without bills that get nothing. */
export const allocationsToSend = (bills: DueBill[], allocations: Allocations) =>
  bills
    .map((bill) => ({ bill_id: bill.id, amount: allocatedTo(bill, allocations) }))
    .filter(({ amount }) => amount > 0);

/** Spreads a payment over the bills, in their order, until the amount is used up. */
export function allocateInOrder(bills: DueBill[], budget: number): Allocations {
  const allocations: Allocations = {};
  let left = budget;
  for (const bill of bills) {
    const taken = roundPaise(Math.min(bill.balance, Math.max(0, left)));
    if (taken <= 0) continue;
    allocations[bill.id] = String(taken);
    left -= taken;
  }
  return allocations;
}

/** Compares the allocated total with the payment. A difference of one paisa counts as rounding. */
export function allocationSummary(
  bills: DueBill[],
  allocations: Allocations,
  budget: number,
): { text: string; tooMuch: boolean } {
  const total = bills.reduce((sum, bill) => sum + allocatedTo(bill, allocations), 0);
  const left = roundPaise(budget - total);
  const tooMuch = left < -0.01;
  const rest = tooMuch ? ' — more than the amount' : left > 0.01 ? ` · ${rupees(left)} stays as advance` : '';
  return { text: `Allocated ${rupees(total)} of ${rupees(budget)}${rest}`, tooMuch };
}
