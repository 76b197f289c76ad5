import { View } from 'react-native';
import { payableBanks } from '../../counter/checkout/payee';
import { useForm } from '../../foundation/forms/useForm';
import { label } from '../../foundation/look/formStyles';
import { Field } from '../../foundation/kit/Field';
import { FormSheet } from '../../foundation/kit/FormSheet';
import { Hint } from '../../foundation/kit/Hint';
import { OptionRow } from '../../foundation/kit/OptionRow';
import { Text } from '../../foundation/kit/Text';
import type { CatalogBank } from '../../foundation/records/catalogRecords';
import { readAmount, valueOr } from '../../foundation/texts/typedInput';
import { haptics } from '../../platform/haptics';
import { useCloseWhenDone } from './useCloseWhenDone';

type Props = {
  visible: boolean;
  /** Id of the chat. The form is kept for each chat, so that one customer's amount does not show up for the next. */
  to: string;
  banks: readonly CatalogBank[];
  /** Sends the request to the customer. An amount of 0 lets them pay any amount. Resolves to whether it was sent. */
  onSend: (amount: number, bankAccountId: number) => Promise<boolean>;
  onClose: () => void;
};

/** Sheet for sending the customer a payment request with a UPI QR code. */
export const PaymentRequestModal = ({ visible, ...sheet }: Props) => visible && <RequestSheet {...sheet} />;

function RequestSheet({ to, banks, onSend, onClose }: Omit<Props, 'visible'>) {
  const form = useForm({
    draftKey: `payment request ${to}`,
    record: { typed: '', chosen: 0 },
    readLatest: null,
  });
  const { typed, chosen } = form.now;
  const { busy, closeWhenDone } = useCloseWhenDone(onClose);
  const payable = payableBanks(banks);
  // The account that was chosen earlier may no longer have a UPI id.
  const bankId = (payable.find(({ id }) => id === chosen) ?? payable[0])?.id ?? 0;
  const isNonePayable = banks.length > 0 && !payable.length;

  const send = (): void => void closeWhenDone(form.save(() => onSend(valueOr(readAmount(typed), 0), bankId)));

  return (
    <FormSheet
      form={form}
      title="💳 Send Payment Request"
      submitLabel="Send UPI QR Card"
      busy={busy}
      disabled={isNonePayable}
      onClose={onClose}
      onSubmit={send}
    >
      <Field
        label="Amount (₹)"
        {...form.field('typed')}
        reads={readAmount}
        placeholder="Enter amount (or leave blank)"
      />
      {isNonePayable && (
        <Hint text="No bank account has a UPI ID yet. The owner adds it in the back office." />
      )}
      {payable.length > 0 && (
        <View style={{ gap: 4 }}>
          <Text style={label}>Receiving Account</Text>
          {payable.map(({ id, bank_name, upi_id }) => (
            <OptionRow
              key={id}
              label={upi_id ? `${bank_name} (${upi_id})` : bank_name}
              on={id === bankId}
              onPress={() => {
                haptics.selection();
                form.change({ chosen: id });
              }}
            />
          ))}
        </View>
      )}
    </FormSheet>
  );
}
