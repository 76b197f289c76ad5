import { StyleSheet, View } from 'react-native';
import { showQuestionAlert } from '../../foundation/alerts/alertStore';
import type { FeatherName } from '../../foundation/kit/Icon';
import { PAD, panel } from '../../foundation/look/formStyles';
import { ROSE } from '../../foundation/kit/kitColors';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { fmtDate } from '../../foundation/texts/time';
import { colors, SECTION_Y, type } from '../../foundation/look/tokens';
import { CallButton, RecordLine, RecordRow } from '../RecordRow';
import { type RefundRequest, refundViaCashfree, syncRefund } from './onlinePaymentsClient';
import { allowedRefundSteps, refundReasonText, refundStateLabel, type RefundStep } from './refundRules';
import { type OnRefundStepEnd, useRefundSteps } from './useRefundSteps';

export type SettlementKind = 'refunded' | 'rejected';

type Props = {
  refund: RefundRequest;
  canRefund: boolean;
  onEnded: OnRefundStepEnd;
  /** Opens the sheet that asks for the reference of a refund sent by hand, or for the reason of a rejection. */
  onSettle: (refund: RefundRequest, as: SettlementKind) => void;
  /** Loads the list again, to see the status of a refund whose request got no answer. */
  onReload: () => void;
};

const BUTTONS: Record<RefundStep, { text: string; icon: FeatherName; color: string; background: string }> = {
  cashfree: {
    text: 'Refund via Cashfree',
    icon: 'corner-up-left',
    color: colors.white,
    background: colors.success,
  },
  refunded: {
    text: 'Mark Refunded',
    icon: 'check',
    color: colors.primary,
    background: colors.primarySoft,
  },
  rejected: { text: 'Reject', icon: 'x', color: colors.danger, background: colors.dangerSoft },
  sync: { text: 'Check Status', icon: 'refresh-cw', color: colors.primary, background: colors.primarySoft },
  look: { text: 'Check Status', icon: 'refresh-cw', color: colors.primary, background: colors.primarySoft },
};

export function RefundCard({ refund, canRefund, onEnded, onSettle, onReload }: Props) {
  const { running, run } = useRefundSteps(refund, onEnded);
  const { id, customer_name: name, customer_mobile: mobile, status } = refund;
  const amount = rupees(refund.amount);
  const { label, tone } = refundStateLabel(status);
  const steps = canRefund ? allowedRefundSteps(refund) : [];

  const press: Record<RefundStep, () => void> = {
    cashfree: () =>
      showQuestionAlert(
        'Refund via Cashfree',
        `${amount} ${name} ko unke original payment method pe wapas bhejein?`,
        [
          { text: 'Nahi', style: 'cancel' },
          { text: `Refund ${amount}`, onPress: () => run(() => refundViaCashfree(id)) },
        ],
      ),
    refunded: () => onSettle(refund, 'refunded'),
    rejected: () => onSettle(refund, 'rejected'),
    sync: () => run(() => syncRefund(id)),
    look: onReload,
  };

  return (
    <View style={[panel, styles.card]}>
      <RecordRow
        title={`${name} · Order #${refund.order_id}`}
        amount={amount}
        side={<Text style={[styles.state, { color: tone }]}>{label}</Text>}
      >
        <RecordLine of={[refundReasonText(refund.reason)]} />
        <RecordLine of={[fmtDate(refund.requested_at), refund.requested_by && `by ${refund.requested_by}`]} />
        <RecordLine of={[refund.note]} />
        <RecordLine
          of={refund.refund_ref ? [`Ref ${refund.refund_ref}`, refund.resolved_by] : []}
          tone={colors.success}
        />
        <RecordLine of={[refund.error]} tone={ROSE} />
        <RecordLine
          of={[!!refund.isUncertain && 'Jawab nahi aaya: status check karein.']}
          tone={colors.warning}
        />
      </RecordRow>
      {(!!mobile || steps.length > 0) && (
        <View style={styles.actions}>
          <CallButton name={name} mobile={mobile} />
          {steps.map((step) => (
            <SoftButton
              key={step}
              {...BUTTONS[step]}
              busy={running && (step === 'cashfree' || step === 'sync')}
              disabled={running}
              onPress={press[step]}
            />
          ))}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { marginTop: SECTION_Y, paddingHorizontal: PAD, paddingBottom: 2 },
  state: { maxWidth: 130, ...type.tag, textAlign: 'right' },
  actions: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8, paddingBottom: 12 },
});
