import { ROSE } from '../../foundation/kit/kitColors';
import { colors } from '../../foundation/look/tokens';
import type { RefundRequest } from './onlinePaymentsClient';
import { wordTable } from '../../foundation/texts/wordTable';

export type Look = { label: string; tone: string };

const STATES: Record<string, Look | undefined> = wordTable({
  requested: { label: 'Waiting for Owner', tone: colors.warning },
  processing: { label: 'Processing', tone: colors.primary },
  refunded: { label: 'Refunded', tone: colors.success },
  failed: { label: 'Failed', tone: ROSE },
  rejected: { label: 'Rejected', tone: colors.textMuted },
});

export const refundState = (status: string): Look =>
  STATES[status] ?? { label: status, tone: colors.textMuted };

const REASONS: Record<string, string | undefined> = wordTable({
  item_out_of_stock: 'Item out of stock',
  order_cancelled: 'Order cancelled — all out of stock',
  order_edited: 'Order edited',
});

export const refundReason = (reason: string): string => REASONS[reason] ?? reason;

/** Whether it can be settled by hand. One that the bank sent back is as good as not sent. */
export const isUnsettled = ({ status }: RefundRequest): boolean => ['requested', 'failed'].includes(status);

/** Asked for or under way: the tab counts these. */
export const isRefundWaiting = ({ status }: RefundRequest): boolean =>
  ['requested', 'processing'].includes(status);

export type RefundStep = 'cashfree' | 'refunded' | 'rejected' | 'sync' | 'look';

/** What somebody who may settle refunds can do with one. */
export function stepsOf(refund: RefundRequest): RefundStep[] {
  // The money may have gone already: first comes a look at how the refund stands.
  if (refund.isUncertain) return ['look'];
  if (refund.status === 'processing' && refund.method === 'cashfree') return ['sync'];
  if (!isUnsettled(refund)) return [];
  const viaGateway = refund.status === 'requested' && !!refund.payment_id;
  return [...(viaGateway ? (['cashfree'] as const) : []), 'refunded', 'rejected'];
}
