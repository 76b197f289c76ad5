import { showErrorAlert, showSuccessAlert } from '../../foundation/alerts/alertStore';
import { describeError, isRefusal } from '../../foundation/requests/failures';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import { haptics } from '../../platform/haptics';
import { type RefundOutcome, type RefundRequest, updateCachedRefund } from './onlinePaymentsClient';
import { refundStateLabel } from './refundRules';

/** Runs a step, tells staff how it ended, and returns what has changed about the refund. */
async function runAndReport(
  orderId: string,
  step: () => Promise<RefundOutcome>,
): Promise<Partial<RefundRequest>> {
  const title = `Refund · Order #${orderId}`;
  try {
    const { status, customer_notified, notify_note } = await step();
    haptics.success();
    showSuccessAlert(
      refundStateLabel(status).label || title,
      customer_notified
        ? 'Customer ko WhatsApp pe bata diya.'
        : notify_note
          ? `Customer ko message nahi gaya: ${notify_note}`
          : 'Saved.',
    );
    return { status, isUncertain: false };
  } catch (error) {
    haptics.error();
    const reason = describeError(error, 'Failed');
    if (isRefusal(error)) {
      showErrorAlert(title, reason);
      return {};
    }
    showErrorAlert(
      title,
      `${reason}

Pata nahi chala ki yeh hua ya nahi. Dobara karne se pehle refund ka status dekhein.`,
    );
    return { isUncertain: true };
  }
}

/** Called when a step has ended, with what has changed. The refund stays busy until the promise resolves. */
export type OnRefundStepEnd = (id: RefundRequest['id'], known: Partial<RefundRequest>) => Promise<void>;

/** Runs the steps of one refund one at a time, even if its page is closed and opened again. */
export function useRefundSteps({ id, order_id }: RefundRequest, onEnded: OnRefundStepEnd) {
  const { running, start } = useNamedLock(`refund ${id}`);
  return {
    running,
    run: (step: () => Promise<RefundOutcome>) =>
      void start(async () => {
        const known = await runAndReport(order_id, step);
        await updateCachedRefund(id, known);
        await onEnded(id, known);
      }),
  };
}
