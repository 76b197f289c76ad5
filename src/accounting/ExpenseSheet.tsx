import { useState } from 'react';
import { showSuccessAlert, showWarningAlert } from '../foundation/alerts/alertStore';
import { showSaveErrorAlert } from '../foundation/alerts/showSaveErrorAlert';
import { useForm } from '../foundation/forms/useForm';
import { Field } from '../foundation/kit/Field';
import { FormSheet } from '../foundation/kit/FormSheet';
import { PickField } from '../foundation/kit/PickField';
import { rupees } from '../foundation/texts/amounts';
import { readAmount, valueOr } from '../foundation/texts/typedInput';
import { joinWithDots } from '../foundation/texts/text';
import { useNamedLock } from '../foundation/turns/useNamedLock';
import { usePageData } from '../foundation/data/usePageData';
import { haptics } from '../platform/haptics';
import {
  ACC_CASH,
  bankAccountOption,
  type ExpenseCategory,
  fetchBanks,
  saveExpense,
  saveExpenseCategory,
} from './accountsClient';
import { InlineLoadState } from '../foundation/kit/InlineLoadState';

type Props = {
  categories: ExpenseCategory[];
  onClose: () => void;
  onSaved: () => void;
  /** Called when saving failed. The expense may have been booked all the same. */
  onFailed: () => void;
};

const NEW = 'new';

const EMPTY_EXPENSE = {
  amountText: '',
  category: '',
  newCategory: '',
  account: String(ACC_CASH),
  note: '',
  refNo: '',
};

export function ExpenseSheet({ categories, onClose, onSaved, onFailed }: Props) {
  const form = useForm({
    draftKey: 'expense',
    record: EMPTY_EXPENSE,
    readLatest: null,
    keepsInputOnClose: true,
  });
  const { amountText, category, newCategory, account, note, refNo } = form.now;
  const [created, setCreated] = useState<ExpenseCategory[]>([]);
  const saving = useNamedLock('expense');
  const banks = usePageData({ active: true, read: fetchBanks, fallbackError: 'No answer' });

  const allCategories = [
    ...categories,
    ...created.filter(({ id }) => !categories.some((one) => one.id === id)),
  ];

  async function findOrCreateCategory(): Promise<number | null> {
    if (category !== NEW) return category ? Number(category) : null;
    const name = newCategory.trim();
    if (!name) throw new Error('Type the new category name');
    const saved = await saveExpenseCategory(name);
    // Select the new category now, so that a retry after a failed save does not create it again.
    setCreated((now) => [...now, saved]);
    form.change({ category: String(saved.id), newCategory: '' });
    return saved.id;
  }

  async function save(): Promise<void> {
    const amount = valueOr(readAmount(amountText), 0);
    if (!(amount > 0)) return showWarningAlert('Amount', 'Enter the amount paid.');
    try {
      const expense = {
        amount,
        categoryId: await findOrCreateCategory(),
        accountId: Number(account),
        note: note.trim(),
        refNo: refNo.trim(),
      };
      const voucherNo = await form.save(() => saveExpense(expense));
      haptics.success();
      showSuccessAlert('Expense Recorded', joinWithDots(voucherNo, rupees(amount)));
      onSaved();
    } catch (error) {
      showSaveErrorAlert(error);
      onFailed();
    }
  }

  return (
    <FormSheet
      form={form}
      title="Record Expense"
      submitLabel="Save Expense"
      busy={saving.running}
      onClose={onClose}
      onSubmit={() => void saving.start(save)}
    >
      <Field big autoFocus label="Amount" {...form.field('amountText')} placeholder="0" reads={readAmount} />
      <PickField
        label="Category"
        {...form.field('category')}
        options={[
          { value: '', label: 'No Category' },
          ...allCategories.map(({ id, name }) => ({ value: String(id), label: name })),
          { value: NEW, label: '+ New Category' },
        ]}
      />
      {category === NEW && (
        <Field
          label="New Category Name"
          {...form.field('newCategory')}
          placeholder="e.g. Petrol, Packing, Electricity"
        />
      )}
      <PickField
        label="Paid From"
        {...form.field('account')}
        options={[{ value: String(ACC_CASH), label: 'Cash' }, ...(banks.data ?? []).map(bankAccountOption)]}
      />
      {!banks.data && !!banks.error && (
        <InlineLoadState problem="The bank accounts could not be loaded." loading="" onRetry={banks.retry} />
      )}
      <Field label="Note" {...form.field('note')} placeholder="What was it for?" multiline />
      <Field label="Reference No" {...form.field('refNo')} placeholder="Bill / receipt no (optional)" />
    </FormSheet>
  );
}
