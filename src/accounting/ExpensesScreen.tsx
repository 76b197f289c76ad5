import { ROSE } from '../foundation/kit/kitColors';
import { rupees } from '../foundation/texts/amounts';
import { fmtDate } from '../foundation/texts/time';
import { deleteExpense, type Expense, fetchExpenses } from './accountsClient';
import { ExpenseSheet } from './ExpenseSheet';
import { MoneyPage } from './MoneyPage';

type Props = { active: boolean; onBack: () => void };

function bookingOf({ id, amount, category, paidVia, voucherNo, refNo, createdAt, note, items }: Expense) {
  return {
    id,
    amount,
    title: category || note || 'Expense',
    sub: paidVia + (note && category && ` · ${note}`),
    meta: `${voucherNo} · ${fmtDate(createdAt)}`,
    voucher: voucherNo || 'expense',
    card: {
      title: category || 'Expense',
      lines: [
        `${rupees(amount)} via ${paidVia}`,
        voucherNo + (refNo && ` · Ref ${refNo}`),
        fmtDate(createdAt),
        !!note && `\n${note}`,
        items.length > 0 && '',
        ...items.map(
          (item) => `${item.name} × ${item.qty}${item.unit && ` ${item.unit}`} = ${rupees(item.amount)}`,
        ),
      ],
    },
  };
}

/** Expenses other than stock purchases, such as petty cash and electricity. */
export const ExpensesScreen = (props: Props) => (
  <MoneyPage
    {...props}
    title="Expenses"
    subtitle="Shop expenses, petty cash, bills"
    action="New"
    searchFor="Search note or category"
    read={fetchExpenses}
    fallbackError="Could not load expenses"
    figures={[
      { label: 'Total Spent', of: ({ total }) => rupees(total) },
      { label: 'Entries', of: ({ count }) => String(count) },
    ]}
    bookingsOf={({ expenses }) => expenses.map(bookingOf)}
    remove={deleteExpense}
    tone={ROSE}
    empty={{ icon: 'file-minus', text: 'No expenses in this period' }}
    renderSheet={(isOpen, then, data) =>
      isOpen && <ExpenseSheet categories={data?.categories ?? []} {...then} />
    }
  />
);
