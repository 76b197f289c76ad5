import { ScrollView } from 'react-native';
import { Hint } from '../../foundation/kit/Hint';
import { LoadingState } from '../../foundation/kit/LoadState';
import { PageSheet } from '../../foundation/kit/PageSheet';
import { Panel } from '../../foundation/kit/Panel';
import { StateBadge } from '../../foundation/kit/StateBadge';
import { SumRow } from '../../foundation/kit/SumRow';
import { rupees } from '../../foundation/texts/amounts';
import { roundTo } from '../../foundation/texts/numbers';
import { colors } from '../../foundation/look/tokens';
import type { PurchaseBillDetail } from '../../purchases/purchaseRecords';
import { fetchPurchaseDetails } from '../../purchases/purchasesClient';
import { billContentStyle, BillItemsPanel, BillPartyPanel } from '../../bills/BillParts';
import { hasBalanceDue } from '../../bills/billRules';
import { useOpenBill } from '../../bills/useOpenBill';

type Props = {
  id: number;
  /** The bill's number, shown until the bill has loaded. */
  voucherNo: string;
  onClose: () => void;
};

/** One purchase bill: its items, and how much is still to be paid. */
export function PurchaseInvoiceModal({ id, voucherNo, onClose }: Props) {
  const { bill } = useOpenBill({
    id,
    read: fetchPurchaseDetails,
    title: 'Purchase Details',
    fallbackError: 'Could not load purchase bill.',
    onClose,
  });
  const isDue = !!bill && hasBalanceDue(bill.balance);
  return (
    <PageSheet
      title={bill?.voucherNo || voucherNo || 'Purchase Invoice'}
      subtitle={bill?.date ? `Date: ${bill.date}` : 'Supplier Invoice'}
      onBack={onClose}
      aside={
        bill && (
          <StateBadge
            text={isDue ? `DUE: ${rupees(bill.balance)}` : 'PAID'}
            tone={isDue ? colors.danger : colors.success}
          />
        )
      }
    >
      {bill ? <InvoiceCards bill={bill} /> : <LoadingState text="Loading purchase invoice..." />}
    </PageSheet>
  );
}

const InvoiceCards = ({ bill }: { bill: PurchaseBillDetail }) => (
  <ScrollView contentContainerStyle={billContentStyle}>
    <BillPartyPanel
      title="SUPPLIER DETAILS"
      name={bill.supplierName || 'Supplier'}
      contacts={[
        { icon: 'phone', text: bill.supplierMobile },
        { icon: 'map-pin', text: bill.supplierCity },
        { text: bill.carried.due_date ? `Due Date: ${bill.carried.due_date}` : '', tone: colors.warning },
      ]}
    />
    <BillItemsPanel
      heads={['Qty', 'Rate', 'Total']}
      lines={bill.items.map(({ name, gradeName, qty, unit, price, total }) => ({
        name: name || 'Item',
        quality: gradeName,
        cells: [`${roundTo(qty, 3)} ${unit || 'kg'}`, `₹${price}`, rupees(total)],
      }))}
    />
    <Panel title="PAYMENT & TOTALS">
      <SumRow label="Total Amount:" value={rupees(bill.total)} />
      <SumRow
        label={`Paid Amount (${bill.paymentMode || 'Credit'}):`}
        value={rupees(bill.paid)}
        tone={colors.success}
      />
      <SumRow
        isLast
        label="Balance Payable:"
        value={rupees(bill.balance)}
        tone={bill.balance > 0 ? colors.danger : colors.success}
      />
    </Panel>
    {!!bill.note && (
      <Panel title="Note:">
        <Hint text={bill.note} />
      </Panel>
    )}
  </ScrollView>
);
