import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { showErrorAlert, showQuestionAlert } from '../foundation/alerts/alertStore';
import { centeredColumn } from '../foundation/look/formStyles';
import { BigButton } from '../foundation/kit/BigButton';
import { Field } from '../foundation/kit/Field';
import { Icon } from '../foundation/kit/Icon';
import { LoadingOrFailedState } from '../foundation/kit/LoadState';
import { PageSheet } from '../foundation/kit/PageSheet';
import { Panel } from '../foundation/kit/Panel';
import { InlineError } from '../foundation/kit/InlineError';
import { SumRow } from '../foundation/kit/SumRow';
import { Text } from '../foundation/kit/Text';
import { rupees } from '../foundation/texts/amounts';
import { createUniqueId } from '../foundation/texts/uniqueId';
import { describeError, isOutcomeUnknown, isRefusal } from '../foundation/requests/failures';
import { joinWithDots } from '../foundation/texts/text';
import { colors, SCREEN_X, SECTION_Y, type } from '../foundation/look/tokens';
import { usePageData } from '../foundation/data/usePageData';
import { useObjectState } from '../foundation/data/useObjectState';
import { checkCustomer } from '../customers/customers';
import { useKnownDues } from '../customers/dues';
import { haptics } from '../platform/haptics';
import { ModeTile } from './ModeTile';
import { ReturnLineRow } from './ReturnLineRow';
import {
  defaultRefundMode,
  isAboveCashRefundable,
  isAboveReturnable,
  refundTotal,
  type ReturnEntries,
  returnLines,
} from './returnForm';
import { fetchReturnable, type RefundMode, type SavedReturn, saveReturnFromBill } from './returnsClient';

type Props = {
  billId: number;
  /** The buyer's mobile number, if the bill has one. */
  mobile: string | undefined;
  /** `mayHaveChanged` is true if a return was saved, and also if the answer was lost. */
  onClose: (mayHaveChanged: boolean) => void;
};

const displayName = (customer: string | undefined): string => customer || 'the customer';

/** Takes back items of one bill. Saving again after a lost answer does not book the return twice. */
export function SaleReturnSheet({ billId, mobile = '', onClose }: Props) {
  const {
    data: bill,
    error,
    retry,
  } = usePageData({
    active: true,
    params: billId,
    read: fetchReturnable,
    fallbackError: 'Could not load this bill.',
  });
  const [sheetId] = useState(() => createUniqueId('opening'));
  const [entries, enter] = useObjectState<ReturnEntries>({});
  const [chosen, setChosen] = useState<RefundMode | null>(null);
  const [reason, setReason] = useState('');
  const [saving, setSaving] = useState<'save' | 'print' | null>(null);
  const [saved, setSaved] = useState<SavedReturn | null>(null);
  const [mayBeBooked, setMayBeBooked] = useState(false);

  const mode = chosen ?? (bill ? defaultRefundMode(bill) : 'Cash');
  const total = bill ? refundTotal(bill, entries) : 0;
  const isTooMuchCash = !!bill && isAboveCashRefundable(bill, mode, total);
  const maySave =
    !!bill &&
    total > 0 &&
    !isTooMuchCash &&
    !saving &&
    !bill.lines.some((line) => isAboveReturnable(line, entries));
  const customer = displayName(bill?.customer_name);

  async function save(print: boolean): Promise<void> {
    if (!bill) return;
    setSaving(print ? 'print' : 'save');
    try {
      const goods = {
        bill_id: bill.id,
        refund_mode: mode,
        lines: returnLines(bill, entries),
        notes: reason.trim(),
      };
      const result = await saveReturnFromBill(goods, print, sheetId, total);
      haptics.success();
      setSaved(result);
    } catch (problem) {
      haptics.error();
      const words = describeError(problem, 'Please try again.');
      if (!isRefusal(problem)) setMayBeBooked(true);
      if (isOutcomeUnknown(problem))
        showErrorAlert(
          'No Answer',
          `${words}\n\nIt may be booked all the same. Try again from here: it will not be booked twice.`,
        );
      else showErrorAlert('Return not saved', words);
    }
    // Refreshes the customer's dues. If the answer was lost, the return may be booked all the same.
    void checkCustomer(mobile);
    setSaving(null);
  }

  function confirm(print: boolean): void {
    haptics.medium();
    const what =
      mode === 'Cash'
        ? `Give ${rupees(total)} cash back to ${customer}?`
        : `Reduce ${customer}'s udhaar by ${rupees(total)}?`;
    showQuestionAlert('Confirm Return', `${what} The items go back into stock.`, [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Yes, Return', onPress: () => void save(print) },
    ]);
  }

  function content() {
    if (saved)
      return <ReturnSaved saved={saved} customer={customer} mobile={mobile} onDone={() => onClose(true)} />;
    if (!bill)
      return (
        <LoadingOrFailedState
          retryLabel="Try Again"
          problem={error}
          loading="Loading bill…"
          onRetry={retry}
        />
      );
    return (
      <ScrollView contentContainerStyle={styles.content} keyboardShouldPersistTaps="handled">
        {bill.returns.length > 0 && (
          <Panel title="Already Returned">
            {bill.returns.map(({ id, doc_no, refund_mode, total_amount }) => (
              <SumRow
                key={id}
                label={`${doc_no} · ${refund_mode === 'Credit' ? 'Udhaar' : refund_mode}`}
                value={rupees(total_amount)}
              />
            ))}
          </Panel>
        )}
        <Panel title="What Is Coming Back?">
          {bill.lines.map((line) => (
            <ReturnLineRow
              key={line.bill_item_id}
              line={line}
              entries={entries}
              onEntry={(text) => enter({ [line.bill_item_id]: text })}
            />
          ))}
        </Panel>
        <Panel title="Money Back">
          <View style={styles.modes}>
            <ModeTile
              icon="cash"
              title="Cash Back"
              sub={
                bill.cash_refundable > 0
                  ? `Up to ${rupees(bill.cash_refundable)}`
                  : bill.returns.some(({ refund_mode }) => refund_mode === 'Cash')
                    ? 'All that was paid was given back'
                    : 'Nothing was paid on this bill'
              }
              active={mode === 'Cash'}
              disabled={bill.cash_refundable <= 0}
              onPress={() => setChosen('Cash')}
            />
            <ModeTile
              icon="notebook-outline"
              title="Adjust in Udhaar"
              sub={bill.can_credit ? 'Customer owes less' : 'Walk-in bill, no account'}
              active={mode === 'Credit'}
              disabled={!bill.can_credit}
              onPress={() => setChosen('Credit')}
            />
          </View>
          {isTooMuchCash && (
            <InlineError
              text={`Cash back can be at most ${rupees(bill.cash_refundable)}. Return less, or adjust it in udhaar.`}
              style={styles.problem}
            />
          )}
          <Field
            label="Reason (optional)"
            value={reason}
            onChange={setReason}
            placeholder="e.g. Customer did not like the taste"
          />
        </Panel>
      </ScrollView>
    );
  }

  return (
    <PageSheet
      title="Return Items"
      subtitle={bill ? joinWithDots(`Bill #${bill.bill_no}`, bill.customer_name) : 'Loading bill…'}
      onBack={() => onClose(!!saved || mayBeBooked)}
      locked={!!saving}
      foot={
        bill &&
        !saved && (
          <>
            <View style={styles.total}>
              <Text style={styles.totalLabel}>{mode === 'Cash' ? 'Cash Back' : 'Udhaar Reduced'}</Text>
              <Text style={styles.totalAmount}>{rupees(total)}</Text>
            </View>
            <View style={styles.buttons}>
              <BigButton
                submits
                text="Save"
                color={colors.textSecondary}
                busy={saving === 'save'}
                disabled={!maySave}
                style={styles.save}
                onPress={() => confirm(false)}
              />
              <BigButton
                icon="printer"
                submits
                text="Save & Print"
                busy={saving === 'print'}
                disabled={!maySave}
                style={styles.print}
                onPress={() => confirm(true)}
              />
            </View>
          </>
        )
      }
    >
      {content()}
    </PageSheet>
  );
}

type ReturnSavedProps = { saved: SavedReturn; customer: string; mobile: string; onDone: () => void };

function ReturnSaved({ saved, customer, mobile, onDone }: ReturnSavedProps) {
  const amount = rupees(saved.total_amount);
  const advance = -useKnownDues({ id: 0, name: customer, mobile, credit_balance: 0 });
  return (
    <View style={styles.done}>
      <Icon name="check-circle" size={56} color={colors.success} />
      <Text accessibilityRole="header" style={styles.doneTitle}>
        {`Return ${saved.doc_no}`.trim()} saved
      </Text>
      <Text style={styles.doneText}>
        {saved.refund_mode === 'Cash'
          ? `Give ${amount} cash back from the counter.`
          : advance > 0
            ? `${amount} booked for ${customer}. The shop now holds an advance of ${rupees(advance)}.`
            : `${amount} taken off ${customer}'s udhaar.`}
      </Text>
      <Text style={styles.doneNote}>
        Items are back in stock.{saved.printed && ' Return slip sent to the printer.'}
      </Text>
      <BigButton text="Done" style={styles.doneButton} onPress={onDone} />
    </View>
  );
}

const styles = StyleSheet.create({
  content: { ...centeredColumn(840), gap: SECTION_Y, padding: SCREEN_X },
  modes: { flexDirection: 'row', gap: 10, marginBottom: 12 },
  problem: {
    marginBottom: 12,
  },
  total: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between' },
  totalLabel: { ...type.name, color: colors.textSecondary },
  totalAmount: { ...type.priceLarge, color: colors.text },
  buttons: { flexDirection: 'row', gap: 10 },
  save: { flex: 1 },
  print: { flex: 1.6 },
  done: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 12, padding: 32 },
  doneTitle: { ...type.titleLarge, textAlign: 'center', color: colors.text },
  doneText: { ...type.title, textAlign: 'center', color: colors.text },
  doneNote: { ...type.text, textAlign: 'center', color: colors.textMuted },
  doneButton: { alignSelf: 'stretch', maxWidth: 420, width: '100%', marginTop: 12, marginHorizontal: 'auto' },
});
