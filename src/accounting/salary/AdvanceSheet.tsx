import { tellDone, tellFailure, tellMissing } from '../../foundation/alerts/alertStore';
import { label } from '../../foundation/look/formStyles';
import { Field } from '../../foundation/kit/Field';
import { FormSheet } from '../../foundation/kit/FormSheet';
import { Presets } from '../../foundation/kit/Presets';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { useNewestWins } from '../../foundation/data/newestWins';
import { reasonOf } from '../../foundation/requests/failures';
import { useUnfinished } from '../../foundation/storage/unfinished';
import { useOneAtATime } from '../../foundation/turns/useOneAtATime';
import { readAmount, valueOr } from '../../foundation/texts/typed';
import { haptics } from '../../platform/haptics';
import { submitAdvanceRequest } from './salaryClient';

type Props = {
  onClose: () => void;
  /** Also when it was closed meanwhile. */
  onSent: () => void;
};

const QUICK = [1000, 2000, 5000, 10000];

const sentText = (said: string, amount: number): string =>
  said || `Advance request of ${rupees(amount)} submitted to owner.`;

/** Asks the owner for an advance on the wages. */
export function AdvanceSheet({ onClose, onSent }: Props) {
  const asked = useUnfinished('advance request', () => ({ amountText: '', reason: '' }));
  const { amountText, reason } = asked.value;
  const setAmount = (text: string) => asked.change((now) => ({ ...now, amountText: text }));
  const sheet = useNewestWins();
  const sending = useOneAtATime('advance request');

  async function send(): Promise<void> {
    const amount = valueOr(readAmount(amountText), 0);
    if (!(amount > 0)) return tellMissing('Invalid Amount', 'Please enter a valid advance amount.');
    const isOpen = sheet.ask();
    try {
      const said = await submitAdvanceRequest(amount, reason.trim());
      asked.finish();
      haptics.success();
      tellDone('Request Sent', sentText(said, amount));
      if (isOpen()) onClose();
      onSent();
    } catch (error) {
      haptics.error();
      tellFailure('Error', reasonOf(error, 'Failed to submit advance request.'));
    }
  }

  return (
    <FormSheet
      visible
      title="Request Salary Advance"
      subtitle="Sent directly to owner for instant approval"
      submitLabel="Submit Advance Request"
      busy={sending.running}
      onClose={onClose}
      onSubmit={() => void sending.start(send)}
    >
      <Text style={label}>QUICK AMOUNTS</Text>
      <Presets
        values={QUICK}
        current={amountText}
        textOf={rupees}
        onPick={(value) => {
          haptics.light();
          setAmount(String(value));
        }}
      />
      <Field
        big
        label="AMOUNT (₹) *"
        value={amountText}
        onChange={setAmount}
        placeholder="e.g. 3000"
        keyboardType="decimal-pad"
        reads={readAmount}
      />
      <Field
        label="REASON / NOTE (OPTIONAL)"
        value={reason}
        onChange={(text) => asked.change((now) => ({ ...now, reason: text }))}
        placeholder="e.g. Urgent family expense / travel"
        multiline
      />
    </FormSheet>
  );
}
