import type { Surplus } from '../../foundation/records/saleRecords';

/**
 * What happens with money above the bill, in the same words before and after the sale. `isKept` is false if
 * the money cannot stay on a customer's account.
 */
export const surplusLines = (
  { dues, advance, change }: Surplus,
  isKept = true,
): { label: string; amount: number }[] =>
  [
    { label: 'Pichla baaki bhi mila', amount: dues },
    { label: isKept ? 'Advance jama' : 'Zyada', amount: advance },
    { label: 'Wapas dena (change)', amount: change },
  ].filter(({ amount }) => amount > 0);
