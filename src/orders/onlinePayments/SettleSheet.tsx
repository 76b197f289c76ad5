import { useForm } from '../../foundation/forms/useForm';
import { Field } from '../../foundation/kit/Field';
import { FormSheet } from '../../foundation/kit/FormSheet';
import { Text } from '../../foundation/kit/Text';
import { label } from '../../foundation/look/formStyles';
import { rupees } from '../../foundation/texts/amounts';
import { markRefund, type RefundRequest } from './onlinePaymentsClient';
import type { SettlementKind } from './RefundCard';
import { type OnRefundStepEnd, useRefundSteps } from './useRefundSteps';

type Props = { refund: RefundRequest; as: SettlementKind; onEnded: OnRefundStepEnd; onClose: () => void };

const WORDS = {
  refunded: {
    title: 'Mark Refunded',
    label: 'UTR / Reference of the refund you sent',
    placeholder: 'e.g. 4123 5567 8901',
    hint: 'Customer ko WhatsApp jaayega ki refund bhej diya.',
  },
  rejected: { title: 'Reject Refund', label: 'Why is it rejected?', placeholder: 'Reason', hint: '' },
};

/** Settles a refund by hand. The sheet stays open with its text until the back office has accepted it. */
export function SettleSheet({ refund, as, onEnded, onClose }: Props) {
  const form = useForm({ draftKey: `${as} refund ${refund.id}`, record: { text: '' }, readLatest: null });
  const { text } = form.now;
  const { running, run } = useRefundSteps(refund, onEnded);
  const words = WORDS[as];
  const entered = text.trim();
  return (
    <FormSheet
      form={form}
      title={`${words.title} · ${rupees(refund.amount)}`}
      submitLabel="Save"
      busy={running}
      disabled={!entered}
      onClose={onClose}
      onSubmit={() => run(() => form.save(() => markRefund(refund.id, as, entered)))}
    >
      <Field label={words.label} {...form.field('text')} placeholder={words.placeholder} autoFocus />
      {!!words.hint && <Text style={label}>{words.hint}</Text>}
    </FormSheet>
  );
}
