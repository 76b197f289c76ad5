import type { IconSet } from '../../foundation/kit/Icon';

import type { PaymentMethod } from '../../foundation/records/saleRecords';
import { type DocumentType, isOrderType } from './documentTypes';

/** Money that came in, and what the rows of a split payment say of it. */
type Taken = { collected: number; rows: number; cashRows: number; change: number };

type Way = {
  tile: string;
  icon: string;
  iconSet?: IconSet;
  /** On the success card, once all is paid. */
  receipt: string;
  /** What is collected unless somebody types another amount. */
  collects: 'all' | 'rows' | 'nothing';
  /** The part that lies in the till; the rest went to a bank. */
  cashIn(taken: Taken): number;
  /** The next sale begins with it. Credit and the rows of a split payment are given anew each time. */
  isHabit: boolean;
};

const all = ({ collected }: Taken): number => collected;

/** The ways to pay at the counter, in the order of their tiles. */
export const WAYS_TO_PAY: Record<PaymentMethod, Way> = {
  cod: { tile: 'COD', icon: 'truck', receipt: 'Paid', collects: 'nothing', cashIn: all, isHabit: true },
  cash: {
    tile: 'Cash',
    icon: 'cash',
    iconSet: 'mci',
    receipt: 'Cash',
    collects: 'all',
    cashIn: all,
    isHabit: true,
  },
  upi: {
    tile: 'UPI',
    icon: 'smartphone',
    receipt: 'UPI',
    collects: 'all',
    cashIn: () => 0,
    isHabit: true,
  },
  split: {
    tile: 'Split',
    icon: 'git-merge',
    receipt: 'Split',
    collects: 'rows',
    // Change is given out of the cash, and money that comes without a row of its own is cash: it must not vanish.
    cashIn: ({ collected, rows, cashRows, change }) =>
      change ? Math.max(0, collected - (rows - cashRows)) : cashRows + Math.max(0, collected - rows),
    isHabit: false,
  },
  udhaar: {
    tile: 'Udhaar',
    icon: 'book-open',
    receipt: 'Paid',
    collects: 'nothing',
    cashIn: all,
    isHabit: false,
  },
};

export const METHODS = Object.keys(WAYS_TO_PAY) as PaymentMethod[];

/** An order is by default paid on delivery, a counter bill at once. */
export function methodFor(type: DocumentType, method: PaymentMethod): PaymentMethod {
  if (isOrderType(type)) return method === 'cash' ? 'cod' : method;
  return method === 'cod' ? 'cash' : method;
}
