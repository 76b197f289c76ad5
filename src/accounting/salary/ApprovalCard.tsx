import { StyleSheet, View } from 'react-native';
import { showQuestionAlert, showSuccessAlert } from '../../foundation/alerts/alertStore';
import { showSaveErrorAlert } from '../../foundation/alerts/showSaveErrorAlert';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { StateBadge } from '../../foundation/kit/StateBadge';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { joinWithDots } from '../../foundation/texts/text';
import { colors, type } from '../../foundation/look/tokens';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import { haptics } from '../../platform/haptics';
import { type AdvanceRequest, type Decision, reviewAdvanceRequest } from './salaryClient';
import { SalaryRow } from './SalaryRow';

type Props = { request: AdvanceRequest; onReviewed: () => void };

const reviewedText = (message: string, decision: Decision): string =>
  message || `Advance request ${decision === 'approve' ? 'approved' : 'rejected'}.`;

/** A staff member's request for an advance, with buttons to approve or reject it. */
export function ApprovalCard({ request, onReviewed }: Props) {
  const { id, amount, reason, date, status, staffName, staffRole, staffMobile } = request;
  // Keyed by request, so that a decision on one request does not re-enable the buttons of another.
  const review = useNamedLock(`advance ${id}`);

  async function decide(decision: Decision): Promise<void> {
    try {
      const message = await reviewAdvanceRequest(id, decision);
      haptics.success();
      showSuccessAlert('Success', reviewedText(message, decision));
    } catch (error) {
      showSaveErrorAlert(error, 'Error', 'Failed to process advance request.');
    }
    onReviewed();
  }

  function ask(decision: Decision): void {
    const isGranted = decision === 'approve';
    const verb = isGranted ? 'Approve' : 'Reject';
    if (isGranted) haptics.success();
    else haptics.warning();
    showQuestionAlert(
      `${verb} Advance`,
      `Are you sure you want to ${verb.toUpperCase()} ${rupees(amount)} advance for ${staffName}?`,
      [
        { text: 'Cancel', style: 'cancel' },
        {
          text: verb,
          style: isGranted ? 'default' : 'destructive',
          onPress: () => void review.start(() => decide(decision)),
        },
      ],
    );
  }

  return (
    <View>
      <SalaryRow
        title={staffName}
        lines={[joinWithDots(staffRole.replaceAll('_', ' ').toUpperCase(), staffMobile), date]}
        amount={rupees(amount)}
        tone={colors.danger}
      >
        {status !== 'pending' && (
          <StateBadge
            text={(status || 'unknown').toUpperCase()}
            tone={status === 'approved' ? colors.success : colors.danger}
          />
        )}
      </SalaryRow>
      {!!reason && <Text style={styles.reason}>&quot;{reason}&quot;</Text>}
      {status === 'pending' && (
        <View style={styles.buttons}>
          <SoftButton
            icon="x"
            text="Reject"
            label={`Reject ${staffName}`}
            color={colors.danger}
            background={colors.dangerSoft}
            busy={review.running}
            style={styles.button}
            onPress={() => ask('reject')}
          />
          <SoftButton
            icon="check"
            text="Approve"
            label={`Approve ${staffName}`}
            color={colors.successStrong}
            background={colors.successSoft}
            busy={review.running}
            style={styles.button}
            onPress={() => ask('approve')}
          />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  reason: { paddingBottom: 8, ...type.textSmall, color: colors.textSecondary },
  buttons: { flexDirection: 'row', gap: 10, paddingVertical: 8 },
  button: { flex: 1 },
});
