import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showErrorAlert, showSuccessAlert } from '../../foundation/alerts/alertStore';
import { label } from '../../foundation/look/formStyles';
import { BigButton } from '../../foundation/kit/BigButton';
import { Field } from '../../foundation/kit/Field';
import { ModePills, type PaymentMode } from '../../foundation/kit/ModePills';
import { NumberBox } from '../../foundation/kit/NumberBox';
import { Panel } from '../../foundation/kit/Panel';
import { PickField } from '../../foundation/kit/PickField';
import { Pill } from '../../foundation/kit/Pill';
import { InlineError } from '../../foundation/kit/InlineError';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { useLatestOnlyGuard } from '../../foundation/data/latestOnlyGuard';
import { roundPaise } from '../../foundation/texts/numbers';
import { describeError } from '../../foundation/requests/failures';
import type { CatalogBank, PosCatalog } from '../../foundation/records/catalogRecords';
import { dateLabel, dayInIndia, shiftDay } from '../../foundation/texts/time';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import { readAmount, valueOr } from '../../foundation/texts/typedInput';
import { haptics } from '../../platform/haptics';
import { confirmDuesUnchanged } from '../../customers/confirmDuesUnchanged';
import { fetchCustomerBalance } from '../partiesClient';
import type { Party } from '../partyRecords';
import { savePaymentIn, setPaymentPromise } from '../partyWrites';
import { showWriteResult } from './showWriteResult';
import { radius } from '../../foundation/look/tokens';

/** Defaults for the next payment and the next reminder, which are what was chosen for the last ones. */
export type PartyFormDefaults = { mode: PaymentMode; bankId: number; remindInDays: number };

/** What was typed for a payment. */
type PaymentEntry = { amount: string; note: string };
export const NO_PAYMENT: PaymentEntry = { amount: '', note: '' };

type Props = {
  party: Party;
  catalogue: PosCatalog | null;
  /** Kept by the caller, so that it is still there after the card was closed to look at the statement. */
  entry: PaymentEntry;
  onEntry: (change: Partial<PaymentEntry>) => void;
  formDefaults: PartyFormDefaults;
  onFormDefaultsChange: (next: PartyFormDefaults) => void;
  /** Called after a payment was recorded, to close the card. */
  onRecorded: () => void;
  /** Called when the data on the page is outdated and has to be reloaded. */
  onChanged: () => void;
};

const PROMISE_OPTIONS = [
  { days: 3, text: 'In 3 days' },
  { days: 7, text: 'In 1 week' },
  { days: 15, text: 'In 15 days' },
];

const bankLabel = ({ bank_name, account_no }: CatalogBank): string =>
  account_no ? `${bank_name} (··${account_no.slice(-4)})` : bank_name;

/** Records a customer's payment, or the date by which they promise to pay. */
export function ReceiveCard({
  party,
  catalogue,
  entry: { amount: typed, note },
  onEntry,
  formDefaults,
  onFormDefaultsChange,
  onRecorded,
  onChanged,
}: Props) {
  const [error, setError] = useState('');
  // Keyed by party, so that a reopened card still shows the payment in progress.
  const { running, start } = useNamedLock(`payment of ${party.id}`);
  const openCard = useLatestOnlyGuard();

  const due = Math.max(0, party.creditBalance);
  const reading = readAmount(typed);
  const amount = valueOr(reading, 0);
  const { mode } = formDefaults;
  const banks = catalogue?.banks ?? [];
  const bankId = banks.some(({ id }) => id === formDefaults.bankId)
    ? formDefaults.bankId
    : (banks[0]?.id ?? 0);

  if (!catalogue?.canCollectPayments)
    return (
      <Panel title="Receive payment" style={styles.card}>
        <Text style={label}>Your login cannot record receipts. Ask an admin for `can_collect_payments`.</Text>
      </Panel>
    );

  function changeAmount(text: string): void {
    onEntry({ amount: text });
    setError('');
  }

  function record(): void {
    if (reading.is === 'unclear') return setError(reading.ask);
    if (!amount) return setError('Enter an amount.');
    if (amount > due + 0.01) return setError(`More than the ${rupees(due)} outstanding.`);
    if (mode !== 'Cash' && !bankId) return setError('Pick an account for a non-cash receipt.');
    setError('');
    const isOpen = openCard.startRequest();
    void start(async () => {
      try {
        // The page shows the new balance already. Some back offices go on sending the old one in their list, which is
        // therefore not reloaded.
        if (!(await confirmDuesUnchanged(party.name, party.creditBalance, () => fetchCustomerBalance(party))))
          return;
        const { id: customerId, mobile } = party;
        const paid = { customerId, mobile, amount, mode, bankAccountId: bankId, note: note.trim() };
        const { queued, receiptNo } = await savePaymentIn(paid);
        haptics.success();
        if (queued)
          showSuccessAlert(
            'Payment saved on phone',
            `${rupees(amount)} · no internet — will post to the ledger when back.`,
          );
        else showSuccessAlert('Payment recorded', `${rupees(amount)} · receipt ${receiptNo}`);
        onRecorded();
      } catch (problem) {
        const reason = describeError(problem, 'Could not record the payment.');
        if (isOpen()) setError(reason);
        else showErrorAlert('Payment not recorded', `${party.name}, ${rupees(amount)}: ${reason}`);
      }
    });
  }

  async function savePromise(days: number): Promise<void> {
    const day = shiftDay(dayInIndia(), days);
    const sent = setPaymentPromise(party.id, day, `Promise via app (+${days}d)`);
    const done = `Promised for ${dateLabel(day)}`;
    if (await showWriteResult(sent, done, 'Promise', 'Could not save promise.')) onChanged();
  }

  return (
    <Panel title="Receive payment" style={styles.card}>
      <View style={styles.line}>
        <NumberBox
          label="Amount"
          sign="₹"
          value={typed}
          onChange={changeAmount}
          reads={readAmount}
          placeholder="0"
          style={styles.grows}
        />
        <SoftButton
          icon="check-circle"
          text="Full"
          label="Full amount"
          style={styles.full}
          onPress={() => changeAmount(String(roundPaise(due)))}
        />
      </View>
      <ModePills value={mode} onChange={(next) => onFormDefaultsChange({ ...formDefaults, mode: next })} />
      {mode !== 'Cash' && (
        <PickField
          label="Settle into"
          value={String(bankId)}
          options={banks.map((bank) => ({ value: String(bank.id), label: bankLabel(bank) }))}
          onChange={(id) => onFormDefaultsChange({ ...formDefaults, bankId: Number(id) })}
        />
      )}
      <Field
        label="Note"
        value={note}
        onChange={(text) => onEntry({ note: text })}
        placeholder="Note (optional)"
      />
      <InlineError text={error} />
      <BigButton
        text={typed ? `Record ${rupees(amount)}` : 'Record Payment'}
        busy={running}
        onPress={record}
      />
      <Text style={label}>Or record a payment promise:</Text>
      <View style={styles.promises}>
        {PROMISE_OPTIONS.map(({ days, text }) => (
          <Pill key={days} text={text} on={false} onPress={() => void savePromise(days)} />
        ))}
      </View>
    </Panel>
  );
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  line: { flexDirection: 'row', gap: 8 },
  grows: { flex: 1 },
  full: { height: 46, borderRadius: radius.sm },
  promises: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
});
