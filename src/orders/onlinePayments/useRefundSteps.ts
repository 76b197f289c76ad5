import { tellDone, tellFailure } from '../../foundation/alerts/alertStore';
import { isRefusal, reasonOf } from '../../foundation/requests/failures';
import { useOneAtATime } from '../../foundation/turns/useOneAtATime';
import { haptics } from '../../platform/haptics';
import { noteRefund, type RefundOutcome, type RefundRequest } from './onlinePaymentsClient';
import { refundState } from './refundRules';

/** Tells how a step ended, and answers what is known of the refund since. */
async function take(orderId: string, step: () => Promise<RefundOutcome>): Promise<Partial<RefundRequest>> {
  try {
    const { status, customer_notified, notify_note } = await step();
    haptics.success();
    tellDone(
      refundState(status).label,
      customer_notified
        ? 'Customer ko WhatsApp pe bata diya.'
        : notify_note
          ? `Customer ko message nahi gaya: ${notify_note}`
          : 'Saved.',
    );
    return { status, isUncertain: false };
  } catch (error) {
    haptics.error();
    const reason = reasonOf(error, 'Failed');
    if (isRefusal(error)) {
      tellFailure(`Refund · Order #${orderId}`, reason);
      return {};
    }
    tellFailure(
      `Refund · Order #${orderId}`,
      `${reason}

Pata nahi chala ki yeh hua ya nahi. Dobara karne se pehle refund ka status dekhein.`,
    );
    return { isUncertain: true };
  }
}

/** Called when a step has ended, with what is known since; the refund is busy until it is done. */
export type StepEnded = (id: RefundRequest['id'], known: Partial<RefundRequest>) => Promise<void>;

/** The steps of one refund run one at a time, also when its page is left and opened again. */
export function useRefundSteps({ id, order_id }: RefundRequest, onEnded: StepEnded) {
  const { running, start } = useOneAtATime(`refund ${id}`);
  return {
    running,
    run: (step: () => Promise<RefundOutcome>) =>
      void start(async () => {
        const known = await take(order_id, step);
        await noteRefund(id, known);
        await onEnded(id, known);
      }),
  };
}
