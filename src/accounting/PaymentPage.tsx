import { useState } from 'react';
import { TxRow } from '../foundation/kit/TxRow';
import { rupees } from '../foundation/texts/amounts';
import { dotted } from '../foundation/texts/text';
import { fmtDate } from '../foundation/texts/time';
import { askToDeleteBooking, showBooked } from './bookingAlerts';
import { MoneyPage } from './MoneyPage';
import type { Payment } from './paymentRecords';
import { PaymentSheet } from './PaymentSheet';
import type { PaymentSide } from './paymentSides';
import { useMoneyList } from './useMoneyList';

type Props = { side: PaymentSide; active: boolean; onBack: () => void };

/** What receipts say that are for no bill. */
const FOR_NO_BILL = 'Standalone';

/** Payments in one direction, and a new one. */
export function PaymentPage({ side, active, onBack }: Props) {
  const list = useMoneyList({ active, read: side.read, otherwise: side.failed });
  const [open, setOpen] = useState(false);

  const deletable = ({ id, voucherNo, amount }: Payment) => ({
    label: `${voucherNo} (${rupees(amount)})`,
    remove: () => side.remove(id),
    onChanged: list.refresh,
  });

  function show(payment: Payment): void {
    const { party, amount, mode, account, voucherNo, billNo, refNo, createdAt, note } = payment;
    showBooked({
      ...deletable(payment),
      title: party,
      lines: [
        dotted(rupees(amount), mode, account),
        voucherNo,
        !!billNo && `Against: ${billNo}`,
        !!refNo && `Ref: ${refNo}`,
        fmtDate(createdAt),
        !!note && `\n${note}`,
      ],
    });
  }

  return (
    <MoneyPage
      title={side.title}
      subtitle={side.subtitle}
      onBack={onBack}
      action={{ label: side.action, onPress: () => setOpen(true) }}
      list={list}
      searchFor={side.searchFor}
      figures={side.figures(list.data ?? { payments: [], count: 0, total: 0, cash: 0, bank: 0 })}
      rows={list.data?.payments.map((payment) => (
        <TxRow
          key={payment.id}
          title={payment.party}
          sub={dotted(payment.mode, payment.account, payment.billNo === FOR_NO_BILL ? '' : payment.billNo)}
          meta={dotted(payment.voucherNo, fmtDate(payment.createdAt))}
          amount={payment.amount}
          tone={side.tone}
          onPress={() => show(payment)}
          onLongPress={() => askToDeleteBooking(deletable(payment))}
        />
      ))}
      empty={side.empty}
    >
      <PaymentSheet
        side={side}
        visible={open}
        onClose={() => setOpen(false)}
        onSaved={() => {
          setOpen(false);
          list.refresh();
        }}
        onFailed={() => void list.reload()}
      />
    </MoneyPage>
  );
}
