import { useState } from 'react';
import { ROSE } from '../foundation/kit/kitColors';
import { TxRow } from '../foundation/kit/TxRow';
import { rupees } from '../foundation/texts/amounts';
import { fmtDate } from '../foundation/texts/time';
import { deleteExpense, type Expense, fetchExpenses } from './accountsClient';
import { askToDeleteBooking, showBooked } from './bookingAlerts';
import { ExpenseSheet } from './ExpenseSheet';
import { MoneyPage } from './MoneyPage';
import { useMoneyList } from './useMoneyList';

type Props = { active: boolean; onBack: () => void };

/** What the shop spends: petty cash, bills and whatever else is no stock. */
export function ExpensesScreen({ active, onBack }: Props) {
  const list = useMoneyList({ active, read: fetchExpenses, otherwise: 'Could not load expenses' });
  const [open, setOpen] = useState(false);

  const deletable = ({ id, voucherNo, amount }: Expense) => ({
    label: `${voucherNo || 'expense'} (${rupees(amount)})`,
    remove: () => deleteExpense(id),
    onChanged: list.refresh,
  });

  function show(expense: Expense): void {
    const { amount, category, paidVia, voucherNo, refNo, createdAt, note, items } = expense;
    showBooked({
      ...deletable(expense),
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
    });
  }

  const { expenses, categories = [], total = 0, count = 0 } = list.data ?? {};
  return (
    <MoneyPage
      title="Expenses"
      subtitle="Shop expenses, petty cash, bills"
      onBack={onBack}
      action={{ label: 'New', onPress: () => setOpen(true) }}
      list={list}
      searchFor="Search note or category"
      figures={[
        { label: 'Total Spent', value: rupees(total), tone: ROSE },
        { label: 'Entries', value: String(count) },
      ]}
      rows={expenses?.map((expense) => (
        <TxRow
          key={expense.id}
          title={expense.category || expense.note || 'Expense'}
          sub={expense.paidVia + (expense.note && expense.category && ` · ${expense.note}`)}
          meta={`${expense.voucherNo} · ${fmtDate(expense.createdAt)}`}
          amount={expense.amount}
          tone={ROSE}
          onPress={() => show(expense)}
          onLongPress={() => askToDeleteBooking(deletable(expense))}
        />
      ))}
      empty={{ icon: 'file-minus', text: 'No expenses in this period' }}
    >
      {open && (
        <ExpenseSheet
          categories={categories}
          onClose={() => setOpen(false)}
          onSaved={() => {
            setOpen(false);
            list.refresh();
          }}
          onFailed={() => void list.reload()}
        />
      )}
    </MoneyPage>
  );
}
