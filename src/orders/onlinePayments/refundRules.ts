import { ROSE } from '../../foundation/kit/kitColors';
import { colors } from '../../foundation/look/tokens';
import type { RefundRequest } from './onlinePaymentsClient';
import { lookupTable } from '../../foundation/texts/lookupTable';

export type StateLabel = { label: string; tone: string };

const STATES: Record<string, StateLabel | undefined> = lookupTable({
  requested: { label: 'Waiting for Owner', tone: colors.warning },
  processing: { label: 'Processing', tone: colors.primary },
  refunded: { label: 'Refunded', tone: colors.success },
  failed: { label: 'Failed', tone: ROSE },
  rejected: { label: 'Rejected', tone: colors.textMuted },
});

export const refundStateLabel = (status: string): StateLabel =>
  STATES[status] ?? { label: status, tone: colors.textMuted };

const REASONS: Record<string, string | undefined> = lookupTable({
  item_out_of_stock: 'Item out of stock',
  order_cancelled: 'Order cancelled — all out of stock',
  order_edited: 'Order edited',
});

export const refundReasonText = (reason: string): string => REASONS[reason] ?? reason;

/** Whether a refund can be settled by hand: it has not been sent yet, or the bank has sent the money back. */
export const canSettleByHand = ({ status }: RefundRequest): boolean =>
  ['requested', 'failed'].includes(status);

/** Whether a refund counts for the number on the tab: it was requested or is being processed. */
export const isRefundWaiting = ({ status }: RefundRequest): boolean =>
  ['requested', 'processing'].includes(status);

export type RefundStep = 'cashfree' | 'refunded' | 'rejected' | 'sync' | 'look';

/** The steps that staff who may settle refunds can take. */
export function allowedRefundSteps(refund: RefundRequest): RefundStep[] {
  // The money may already have been sent, so the refund's status has to be checked first.
  if (refund.isUncertain) return ['look'];
  if (refund.status === 'processing' && refund.method === 'cashfree') return ['sync'];
  if (!canSettleByHand(refund)) return [];
  const viaGateway = refund.status === 'requested' && !!refund.payment_id;
  return [...(viaGateway ? (['cashfree'] as const) : []), 'refunded', 'rejected'];
}
