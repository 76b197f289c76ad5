import { isBatchOpen } from '../../foundation/records/batchStatus';
import type { FactoryBatch } from '../../foundation/records/factoryBatch';

const PLAN_OR_BATCH_NO = /^(PLN|MFG)-/;

/** Finds the open batches for the code on a production slip, or explains why there are none. */
export function findSlipBatches(
  code: string,
  batches: readonly FactoryBatch[],
): { found: FactoryBatch[] } | { problem: string } {
  const isScannedCode = (number: string | null): boolean => number?.toUpperCase() === code;
  const ofSlip = batches.filter(({ batch_no, plan_no }) => isScannedCode(batch_no) || isScannedCode(plan_no));
  const open = ofSlip.filter(({ status }) => isBatchOpen(status));
  const exactMatch = open.find(({ batch_no }) => isScannedCode(batch_no));
  if (exactMatch) return { found: [exactMatch] };
  if (open.length) return { found: open };
  return {
    problem:
      ofSlip.length || PLAN_OR_BATCH_NO.test(code)
        ? 'Is slip ke saare batch ban chuke hain (ya cancel).'
        : 'Ye production slip ka barcode nahi hai. Slip ke upar wala barcode scan kijiye.',
  };
}
