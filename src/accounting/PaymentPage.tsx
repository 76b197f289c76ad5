import { joinWithDots } from '../foundation/texts/text';
import { rupees } from '../foundation/texts/amounts';
import { fmtDate } from '../foundation/texts/time';
import { MoneyPage } from './MoneyPage';
import type { Payment } from './paymentRecords';
import { PaymentSheet } from './PaymentSheet';
import type { PaymentSide } from './paymentSides';

type Props = { side: PaymentSide; active: boolean; onBack: () => void };

/** The `billNo` of receipts that are not for a particular bill. */
const FOR_NO_BILL = 'Standalone';

function bookingOf(payment: Payment) {
  const { id, party, amount, mode, account, voucherNo, billNo, refNo, createdAt, note } = payment;
  return {
    id,
    amount,
    title: party,
    sub: joinWithDots(mode, account, billNo === FOR_NO_BILL ? '' : billNo),
    meta: joinWithDots(voucherNo, fmtDate(createdAt)),
    voucher: voucherNo,
    card: {
      title: party,
      lines: [
        joinWithDots(rupees(amount), mode, account),
        voucherNo,
        !!billNo && `Against: ${billNo}`,
        !!refNo && `Ref: ${refNo}`,
        fmtDate(createdAt),
        !!note && `\n${note}`,
      ],
    },
  };
}

/** List of payments received from customers or made to suppliers, depending on `side`. */
export const PaymentPage = ({ side, ...props }: Props) => (
  <MoneyPage
    {...props}
    {...side}
    bookingsOf={({ payments }) => payments.map(bookingOf)}
    renderSheet={(isOpen, then) => <PaymentSheet side={side} visible={isOpen} {...then} />}
  />
);
