import { num, roundPaise, roundRupees } from '../../foundation/texts/numbers';
import type { CatalogBank, PosBill, Surplus } from '../../foundation/records/saleRecords';
import { buyerOf, type CheckoutState, splitSum } from './checkoutState';
import { isOrderType, needsAddress } from './documentTypes';

/** Every amount that a checkout shows and saves, in rupees. */
export type CheckoutMoney = {
  subtotal: number;
  billDiscount: number;
  packaging: number;
  deliveryCharge: number;
  roundOff: number;
  billTotal: number;
  /** What the customer owes from earlier; below 0 when the shop holds an advance. */
  previousDue: number;
  toCollect: number;
  splitSum: number;
  cashRows: number;
  /** What the chosen method collects unless another amount is typed. */
  defaultCollected: number;
  collected: number;
  surplus: Surplus;
  balance: number;
  advance: number;
  balanceAfterAdvance: number;
};

/** A typed amount; what is no number counts nothing. */
const typed = (text: string): number => num(text.trim());

function discountFor(subtotal: number, mode: 'amount' | 'percent', value: number): number {
  const discount = mode === 'percent' ? roundRupees((subtotal * value) / 100) : value;
  return Math.min(subtotal, Math.max(0, discount));
}

export function checkoutMoney(state: CheckoutState, bill: PosBill, subtotal: number): CheckoutMoney {
  const billDiscount = discountFor(subtotal, state.discountMode, typed(state.discount));
  const packaging = bill.packaging_charge || 0;
  const deliveryCharge = needsAddress(state.documentType) ? Math.max(0, typed(state.deliveryCharge)) : 0;
  const exact = roundPaise(Math.max(0, subtotal - billDiscount + packaging + deliveryCharge));
  const roundOff = state.roundOff ? roundPaise(roundRupees(exact) - exact) : 0;
  const billTotal = Math.max(0, roundPaise(exact + roundOff));

  const totalDue = state.dues?.totalDue ?? 0;
  const previousDue = totalDue > 0 ? totalDue : bill.customer.credit_balance || 0;
  // Nobody books an order's payment against earlier dues, so an order collects its own total and no more.
  const isOrder = isOrderType(state.documentType);
  const toCollect = Math.max(0, roundPaise(isOrder ? billTotal : billTotal + previousDue));

  const defaultCollected = {
    cash: toCollect,
    upi: typed(state.upiReceived) || toCollect,
    split: splitSum(state.splitRows),
    udhaar: 0,
    cod: 0,
  }[state.method];
  const isTyped = state.received.trim() !== '' && state.method !== 'cod';
  const received = isTyped ? typed(state.received) : defaultCollected;
  const given = state.paymentReceived ? Math.max(0, roundPaise(received)) : 0;
  const above = Math.max(0, roundPaise(given - toCollect));
  // Nobody's account takes what a walk-in gives too much, and no order's: it is change.
  const isChange = isOrder || !buyerOf(state, bill).mobile;
  const change = isChange ? above : 0;
  const collected = roundPaise(given - change);
  const advance = Math.max(0, roundPaise(typed(state.advance)));
  return {
    subtotal,
    billDiscount,
    packaging,
    deliveryCharge,
    roundOff,
    billTotal,
    previousDue,
    toCollect,
    splitSum: splitSum(state.splitRows),
    cashRows: splitSum(state.splitRows.filter(({ bankId }) => bankId === null)),
    defaultCollected: Math.max(0, defaultCollected),
    collected,
    surplus: {
      dues: Math.max(0, roundPaise(Math.min(previousDue, collected - billTotal))),
      advance: isChange ? 0 : above,
      change,
    },
    balance: Math.max(0, roundPaise(toCollect - collected)),
    advance,
    balanceAfterAdvance: Math.max(0, roundPaise(billTotal - advance)),
  };
}

/** The account that a UPI payment goes to: the first one while none is chosen, or the chosen one is gone. */
export const upiBank = (banks: CatalogBank[], chosenId: number): CatalogBank | undefined =>
  banks.find(({ id }) => id === chosenId) ?? banks[0];

/** How what was collected is divided: this bill first, cash before UPI, and the rest against earlier dues. */
export type PaymentSplit = {
  payCash: number;
  payUpi: number;
  payCredit: number;
  prevDuePaid: number;
  prevDueUpi: number;
  bankId: number | undefined;
};

export function splitPayment(
  state: CheckoutState,
  money: CheckoutMoney,
  upiBankId: number | undefined,
): PaymentSplit {
  const { collected, billTotal } = money;
  const bankRows = money.splitSum - money.cashRows;
  // Money that comes without a row of its own, or on a credit sale, is cash: it must not vanish.
  const besideRows = Math.max(0, collected - money.splitSum);
  // Change is given out of the cash.
  const splitCash = money.surplus.change ? Math.max(0, collected - bankRows) : money.cashRows + besideRows;
  const cash = { cash: collected, split: splitCash, upi: 0, udhaar: collected, cod: 0 }[state.method];
  const upi = { upi: collected, split: bankRows, cash: 0, udhaar: 0, cod: 0 }[state.method];
  const towardBill = Math.min(collected, billTotal);
  const payCash = Math.min(cash, towardBill);
  const payUpi = Math.max(0, roundPaise(Math.min(upi, towardBill - payCash)));
  const prevDuePaid = Math.max(0, roundPaise(collected - billTotal));
  return {
    payCash,
    payUpi,
    payCredit: Math.max(0, roundPaise(billTotal - payCash - payUpi)),
    prevDuePaid,
    prevDueUpi: Math.max(0, roundPaise(Math.min(prevDuePaid, upi - payUpi))),
    bankId:
      state.method === 'upi'
        ? upiBankId
        : (state.splitRows.find(({ bankId }) => bankId !== null)?.bankId ?? undefined),
  };
}
