import { ScrollView } from 'react-native';
import { LoadingState } from '../../foundation/kit/LoadState';
import { PageSheet } from '../../foundation/kit/PageSheet';
import { Panel } from '../../foundation/kit/Panel';
import { SumRow } from '../../foundation/kit/SumRow';
import { rupees } from '../../foundation/labels';
import { colors } from '../../foundation/tokens';
import { billContent, BillLines, BillPerson } from '../bills/BillParts';
import { isOpen } from '../bills/billRules';
import { useOpenBill } from '../bills/useOpenBill';
import { getPurchaseBill, type PurchaseInvoice } from '../purchaseInvoice';
import { StateBadge } from '../StateBadge';
import { Facts } from './factItems';

type Props = {
  id: number;
  /** Its number, as the supplier's list has it. */
  voucherNo: string;
  onClose: () => void;
};

/** What a supplier has delivered on one bill, and what of it is still to be paid. */
export function PurchaseInvoiceModal({ id, voucherNo, onClose }: Props) {
  const { bill } = useOpenBill({
    id,
    read: getPurchaseBill,
    title: 'Purchase Details',
    otherwise: 'Could not load purchase bill.',
    onClose,
  });
  const isDue = !!bill && isOpen(bill.balanceAmount);
  return (
    <PageSheet
      title={bill?.voucherNo ?? voucherNo}
      subtitle={bill?.purchaseDate ? `Date: ${bill.purchaseDate}` : 'Supplier Invoice'}
      onBack={onClose}
      aside={
        bill && (
          <StateBadge
            text={isDue ? `DUE: ${rupees(bill.balanceAmount)}` : 'PAID'}
            tone={isDue ? colors.danger : colors.success}
          />
        )
      }
    >
      {bill ? <InvoiceCards bill={bill} /> : <LoadingState text="Loading purchase invoice..." />}
    </PageSheet>
  );
}

const InvoiceCards = ({ bill }: { bill: PurchaseInvoice }) => (
  <ScrollView contentContainerStyle={billContent}>
    <BillPerson
      title="SUPPLIER DETAILS"
      name={bill.supplierName}
      contacts={[
        { icon: 'phone', text: bill.supplierMobile },
        { icon: 'map-pin', text: bill.supplierCity },
        { text: bill.dueDate ? `Due Date: ${bill.dueDate}` : '', tone: colors.warning },
      ]}
    />
    <BillLines
      heads={['Qty', 'Rate', 'Total']}
      lines={bill.items.map(({ name, qualityName, qty, unit, rate, total }) => ({
        name,
        quality: qualityName,
        cells: [`${qty} ${unit}`, rupees(rate), rupees(total)],
      }))}
    />
    <Panel title="PAYMENT & TOTALS">
      <SumRow label="Total Amount:" value={rupees(bill.totalAmount)} />
      <SumRow
        label={`Paid Amount (${bill.paymentMode}):`}
        value={rupees(bill.paidAmount)}
        tone={colors.success}
      />
      <SumRow
        isLast
        label="Balance Payable:"
        value={rupees(bill.balanceAmount)}
        tone={bill.balanceAmount > 0 ? colors.danger : colors.success}
      />
    </Panel>
    {!!bill.notes && <Facts title="NOTE" facts={{ '': bill.notes }} />}
  </ScrollView>
);
