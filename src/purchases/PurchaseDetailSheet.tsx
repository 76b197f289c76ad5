import { useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { showErrorAlert, showQuestionAlert } from '../foundation/alerts/alertStore';
import { showSaveErrorAlert } from '../foundation/alerts/showSaveErrorAlert';
import { BigButton } from '../foundation/kit/BigButton';
import { BottomSheet } from '../foundation/kit/BottomSheet';
import { ROSE } from '../foundation/kit/kitColors';
import { InlineLoadState } from '../foundation/kit/InlineLoadState';
import { PhotoModal } from '../foundation/kit/PhotoModal';
import { SheetHeader } from '../foundation/kit/SheetHeader';
import { SoftButton } from '../foundation/kit/SoftButton';
import { SumRow } from '../foundation/kit/SumRow';
import { Text } from '../foundation/kit/Text';
import { TitleAndSubtitle } from '../foundation/kit/TitleAndSubtitle';
import { rupees } from '../foundation/texts/amounts';
import { useLatestOnlyGuard } from '../foundation/data/latestOnlyGuard';
import { describeError } from '../foundation/requests/failures';
import { joinWithDots } from '../foundation/texts/text';
import { colors, radius, SCREEN_X, type } from '../foundation/look/tokens';
import { useNamedLock } from '../foundation/turns/useNamedLock';
import { usePageData } from '../foundation/data/usePageData';
import { haptics } from '../platform/haptics';
import { qtyLabel, rateUnit } from './billEditor/purchaseLine';
import { type PurchaseSeed, seedFromBill } from './billEditor/purchaseSeed';
import { purchaseBillPhotoUrl } from './billStatus';
import type { PurchaseBill, PurchaseBillDetail, PurchaseBillItem, PurchaseInit } from './purchaseRecords';
import { deletePurchaseBill, fetchPurchaseDetails, readPurchaseBillForEdit } from './purchasesClient';

type Props = {
  bill: PurchaseBill;
  ensureInit: () => Promise<PurchaseInit | null>;
  /** Called when the bill has been loaded for editing. */
  onEdit: (seed: PurchaseSeed) => void;
  onDeleted: (bill: PurchaseBill) => void;
  /** Called when deleting has failed. The bill may have been deleted even so. */
  onUnanswered: () => void;
  onClose: () => void;
};

/** Shows a saved purchase bill, with buttons to edit and delete it. */
export function PurchaseDetailSheet({
  bill: row,
  ensureInit,
  onEdit,
  onDeleted,
  onUnanswered,
  onClose,
}: Props) {
  const { id } = row;
  const { height } = useWindowDimensions();
  const {
    data: detail,
    error,
    retry,
  } = usePageData({
    active: true,
    read: () => fetchPurchaseDetails(id),
    fallbackError: 'Could not load the items.',
  });
  const [isOpening, setOpening] = useState(false);
  const [isViewing, setViewing] = useState(false);
  const editRequests = useLatestOnlyGuard();
  const removal = useNamedLock(`delete purchase ${id}`);

  const bill = detail ?? row;
  const photo = purchaseBillPhotoUrl(bill);

  async function edit(): Promise<void> {
    const isWanted = editRequests.startRequest();
    setOpening(true);
    try {
      const [fresh, init] = await Promise.all([readPurchaseBillForEdit(id), ensureInit()]);
      if (isWanted()) onEdit(seedFromBill(fresh, init));
    } catch (failure) {
      if (isWanted()) showErrorAlert('Could not open the bill', describeError(failure, 'Try again.'));
    }
    setOpening(false);
  }

  async function remove(): Promise<void> {
    try {
      await deletePurchaseBill(id);
      haptics.success();
      onDeleted(row);
    } catch (failure) {
      showSaveErrorAlert(failure, 'Not deleted', 'Could not delete the bill.');
      onUnanswered();
    }
  }

  const paidLater = detail?.allocated ?? 0;
  const paidWithIt = bill.paid - paidLater;
  const consequences = [
    'Stock and the supplier balance are reversed',
    paidWithIt > 0 && `its payment of ${rupees(paidWithIt)} is taken out of Cash & Bank`,
    paidLater > 0 && `the ${rupees(paidLater)} paid for it later stay with the supplier as an advance`,
  ].filter(Boolean);
  const askToRemove = (): void =>
    showQuestionAlert(`Delete ${row.voucherNo}?`, `${consequences.join(', and ')}. This cannot be undone.`, [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Delete', style: 'destructive', onPress: () => void removal.start(remove) },
    ]);

  const supplierBillText = bill.supplierBillNo && `Their bill ${bill.supplierBillNo}`;
  return (
    <BottomSheet visible onClose={onClose} style={{ maxHeight: height * 0.86 }}>
      <SheetHeader
        title={bill.supplierName || 'Supplier'}
        subtitle={joinWithDots(bill.voucherNo, supplierBillText, bill.date)}
        onClose={onClose}
      />
      <ScrollView contentContainerStyle={styles.content}>
        {detail ? (
          detail.items.map((item) => <ItemRow key={item.id} item={item} />)
        ) : (
          <InlineLoadState problem={error} loading="Loading the items…" onRetry={retry} />
        )}
        <View style={styles.sums}>
          {detail && <BillCharges bill={detail} />}
          <SumRow label="Bill Total" value={rupees(bill.total)} />
          <SumRow
            label={
              detail && detail.paymentMode && detail.paymentMode !== 'Credit'
                ? `Paid (${detail.paymentMode})`
                : 'Paid'
            }
            value={rupees(bill.paid)}
            tone={bill.paid > 0 ? colors.success : undefined}
          />
          {bill.returned > 0 && <SumRow label="Returned" value={rupees(bill.returned)} />}
          <SumRow
            isLast
            label={bill.balance > 0 ? 'Still To Pay' : bill.balance < 0 ? 'Advance' : 'Settled'}
            value={rupees(Math.abs(bill.balance))}
            tone={bill.balance > 0 ? ROSE : colors.success}
          />
        </View>
        {!!photo && <SoftButton icon="image" text="View Bill Photo" onPress={() => setViewing(true)} />}
      </ScrollView>
      <View style={styles.foot}>
        <SoftButton
          icon="trash-2"
          text="Delete"
          color={ROSE}
          background={colors.dangerPale}
          busy={removal.running}
          style={styles.delete}
          onPress={askToRemove}
        />
        <BigButton
          icon="edit-2"
          text="Edit Bill"
          busy={isOpening}
          disabled={removal.running}
          style={styles.edit}
          onPress={() => void edit()}
        />
      </View>
      {isViewing && <PhotoModal url={photo} label="Supplier's bill" onClose={() => setViewing(false)} />}
    </BottomSheet>
  );
}

const BillCharges = ({ bill: { items, taxMode, freight, discount } }: { bill: PurchaseBillDetail }) => {
  const isFree = items.length > 0 && items.every(({ gst }) => !gst);
  return (
    <>
      <Text style={styles.kind}>
        {isFree ? 'Non-GST Bill' : taxMode === 'with' ? 'GST Bill · rates incl. GST' : 'GST Bill'}
      </Text>
      {freight > 0 && <SumRow label="Freight / Hamali" value={rupees(freight)} />}
      {discount > 0 && <SumRow label="Discount" value={`− ${rupees(discount)}`} />}
    </>
  );
};

function ItemRow({ item: { name, gradeName, qty, unit, price, gst, total } }: { item: PurchaseBillItem }) {
  // Some bills have the grade in the product's name already.
  const nameWithGrade = name.includes(gradeName) ? name : `${name} · ${gradeName}`;
  const figures = `${qtyLabel(qty, unit)} × ${rupees(price)}/${rateUnit(unit)}`;
  return (
    <View style={styles.item}>
      <TitleAndSubtitle
        title={name ? nameWithGrade : gradeName || 'Item'}
        sub={gst > 0 ? `${figures} · GST ${gst}%` : figures}
      />
      <Text style={styles.amount}>{rupees(total)}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  content: { gap: 4, paddingHorizontal: SCREEN_X, paddingVertical: 10 },
  item: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingVertical: 9,
    borderBottomWidth: 1,
    borderBottomColor: colors.borderLight,
  },
  amount: { ...type.amount, color: colors.text },
  sums: { paddingVertical: 8 },
  kind: { paddingBottom: 4, ...type.tag, color: colors.textMuted },
  foot: { flexDirection: 'row', gap: 10, paddingHorizontal: SCREEN_X, paddingTop: 10 },
  delete: { flex: 1, height: 52, borderRadius: radius.sm },
  edit: { flex: 2, minHeight: 52 },
});
