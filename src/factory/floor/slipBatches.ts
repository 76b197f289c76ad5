import { isBatchOpen } from '../../foundation/records/batchStatus';
import type { FactoryBatch } from '../../foundation/records/factoryBatch';

/** How the back office numbers plans and batches. */
const NUMBERED = /^(PLN|MFG)-/;

/** The batches that a production slip's code stands for, or why there is none to finish. */
export function slipBatches(
  code: string,
  batches: readonly FactoryBatch[],
): { found: FactoryBatch[] } | { problem: string } {
  const names = (number: string | null): boolean => number?.toUpperCase() === code;
  const ofSlip = batches.filter(({ batch_no, plan_no }) => names(batch_no) || names(plan_no));
  const open = ofSlip.filter(({ status }) => isBatchOpen(status));
  const own = open.find(({ batch_no }) => names(batch_no));
  if (own) return { found: [own] };
  if (open.length) return { found: open };
  return {
    problem:
      ofSlip.length || NUMBERED.test(code)
        ? 'Is slip ke saare batch ban chuke hain (ya cancel).'
        : 'Ye production slip ka barcode nahi hai. Slip ke upar wala barcode scan kijiye.',
  };
}
