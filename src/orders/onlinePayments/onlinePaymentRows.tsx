import type { ReactElement } from 'react';
import { StyleSheet } from 'react-native';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { ROSE } from '../../foundation/kit/kitColors';
import { panelItems } from '../../foundation/kit/PageList';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { fmtDate } from '../../foundation/texts/time';
import { colors, type } from '../../foundation/look/tokens';
import { RecordLine, RecordRow } from '../RecordRow';
import type { OnlinePayment } from './onlinePaymentsClient';
import type { StateLabel } from './refundRules';

function paymentState({ state, payment_status }: OnlinePayment): StateLabel {
  if (state === 'captured')
    return { label: payment_status === 'Partial' ? 'Advance Paid' : 'Paid', tone: colors.success };
  return state === 'failed' ? { label: 'Failed', tone: ROSE } : { label: 'Not Paid', tone: colors.textMuted };
}

export const onlinePaymentRows = (payments: OnlinePayment[]): ReactElement[] =>
  payments.length
    ? panelItems(payments.map((payment) => <PaymentRow key={payment.order_id} payment={payment} />))
    : [<EmptyState key="none" icon="credit-card" text="No online payments in this period." />];

function PaymentRow({ payment }: { payment: OnlinePayment }) {
  const { refunded, refund_pending: waiting } = payment;
  const { label, tone } = paymentState(payment);
  return (
    <RecordRow
      title={`${payment.customer_name} · #${payment.order_id}`}
      amount={payment.paid_online ? rupees(payment.net) : '—'}
      side={<Text style={[styles.state, { color: tone }]}>{label}</Text>}
    >
      <RecordLine of={[payment.payment_mode, payment.payment_id]} />
      <RecordLine of={[fmtDate(payment.created_at), payment.order_status.replaceAll('_', ' ')]} />
      <RecordLine of={[refunded > 0 && `Refunded ${rupees(refunded)}`]} tone={ROSE} />
      <RecordLine of={[waiting > 0 && `${rupees(waiting)} refund waiting`]} tone={colors.warning} />
    </RecordRow>
  );
}

const styles = StyleSheet.create({ state: type.tag });
