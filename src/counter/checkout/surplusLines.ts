import type { Surplus } from '../../foundation/records/saleRecords';

/** What becomes of the money above the bill, in the same words before and after the sale. */
export const surplusLines = ({ dues, advance, change }: Surplus): { label: string; amount: number }[] =>
  [
    { label: 'Pichla baaki bhi mila', amount: dues },
    { label: 'Advance jama', amount: advance },
    { label: 'Wapas dena (change)', amount: change },
  ].filter(({ amount }) => amount > 0);
