import { showErrorAlert, showSuccessAlert } from '../foundation/alerts/alertStore';
import { printProductionSlip } from './plan/plans';
import { printTransferSlip } from './stock/transfers';

/**
 * Prints the production slip of a plan or, if `planNo` is empty, the slip of a transfer. Tells the user whether it
 * worked.
 */
export async function printSlip({
  planNo,
  transferId,
}: {
  planNo: string;
  transferId?: number;
}): Promise<void> {
  const printed = planNo
    ? await printProductionSlip({ plan_no: planNo })
    : transferId
      ? await printTransferSlip(transferId)
      : { success: false as const, error: 'No slip ID' };
  if (printed.success) showSuccessAlert('Sent to Printer', 'Slip sent to thermal printer (Firebase queue).');
  else showErrorAlert('Print failed', printed.error);
}
