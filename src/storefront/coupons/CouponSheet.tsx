import { askStaff, tellMissing, type ToastType } from '../../foundation/alerts/alertStore';
import { Field } from '../../foundation/kit/Field';
import { FormSheet } from '../../foundation/kit/FormSheet';
import { Hint } from '../../foundation/kit/Hint';
import { LineButton } from '../../foundation/kit/LineButton';
import { SwitchRow } from '../../foundation/kit/SwitchRow';
import { PillChoice } from '../../foundation/kit/PillChoice';
import { colors } from '../../foundation/look/tokens';
import { useParts } from '../../foundation/data/useParts';
import { readAmount, readCoupon, readWhole } from '../../foundation/texts/typed';
import { type Coupon, deleteCoupon, saveCoupon } from '../storefrontClient';
import { useFormWork } from '../useFormWork';
import { couponOf, formOf } from './couponForm';

type Props = {
  coupon: Coupon;
  showToast: (type: ToastType, message: string) => void;
  onClose: () => void;
  onChanged: () => void;
};

/** Adds a coupon to the web store's checkout or changes one. */
export function CouponSheet({ coupon, ...sheet }: Props) {
  const [form, change] = useParts(() => formOf(coupon));
  const { running, doing, work } = useFormWork<'save' | 'delete'>(`coupon ${coupon.id}`, sheet);
  const { id, type, customerIds } = form;
  const isFlat = type === 'flat';

  function save(): void {
    const read = couponOf(form);
    if (typeof read === 'string') return tellMissing('Coupon', read);
    const done = `Coupon ${read.code} ${id ? 'updated' : 'added'}`;
    void work('save', () => saveCoupon(read), done, 'Could not save the coupon');
  }

  const remove = (): void =>
    askStaff(`Delete ${form.code}?`, 'Customers can no longer use this code.', [
      { text: 'Cancel', style: 'cancel' },
      {
        text: 'Delete',
        style: 'destructive',
        onPress: () => void work('delete', () => deleteCoupon(id), 'Coupon deleted', 'Could not delete'),
      },
    ]);

  return (
    <FormSheet
      visible
      title={id ? 'Edit Coupon' : 'New Coupon'}
      submitLabel={id ? 'Save Coupon' : 'Add Coupon'}
      busy={doing === 'save'}
      disabled={running}
      onClose={sheet.onClose}
      onSubmit={save}
    >
      <Field
        label="Code"
        value={form.code}
        onChange={(code) => change({ code })}
        reads={readCoupon}
        placeholder="DIWALI100"
        // A keyboard that writes capitals by itself leaves nothing to correct while somebody types.
        autoCapitalize="characters"
        autoCorrect={false}
      />
      <PillChoice
        label="Discount Type"
        choices={[
          { key: 'flat', text: '₹ Off' },
          { key: 'percentage', text: '% Off' },
        ]}
        value={type}
        onChange={(next) => change({ type: next })}
      />
      <Field
        label={isFlat ? 'Discount (₹)' : 'Discount (%)'}
        value={form.value}
        onChange={(value) => change({ value })}
        placeholder={isFlat ? '100' : '10'}
        keyboardType="decimal-pad"
        reads={readAmount}
      />
      {!isFlat && (
        <Field
          label="Maximum Discount (₹, 0 = no cap)"
          value={form.maxDiscount}
          onChange={(maxDiscount) => change({ maxDiscount })}
          placeholder="200"
          keyboardType="decimal-pad"
          reads={readAmount}
        />
      )}
      <Field
        label="Minimum Order (₹)"
        value={form.minOrder}
        onChange={(minOrder) => change({ minOrder })}
        placeholder="500"
        keyboardType="decimal-pad"
        reads={readAmount}
      />
      <Field
        label="Uses per Customer"
        value={form.usesEach}
        onChange={(usesEach) => change({ usesEach })}
        keyboardType="number-pad"
        reads={readWhole}
      />
      <Field
        label="Note for Customers"
        value={form.note}
        onChange={(note) => change({ note })}
        placeholder="₹100 off on orders above ₹500"
        multiline
      />
      {form.isTargeted && (
        <Hint
          text={`Limited to ${customerIds.length} chosen customers (change the list on the owner panel).`}
        />
      )}
      <SwitchRow
        title="Live"
        text="Customers can use the code now"
        on={form.live}
        onChange={(live) => change({ live })}
      />
      {!!id && (
        <LineButton
          icon="trash-2"
          label="Delete Coupon"
          tone={colors.danger}
          busy={doing === 'delete'}
          disabled={running}
          onPress={remove}
        />
      )}
    </FormSheet>
  );
}
