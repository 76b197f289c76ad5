import { rupees } from '../../foundation/texts/amounts';
import {
  readAmount,
  readCoupon,
  readPercent,
  readWholeNumber,
  valueOr,
} from '../../foundation/texts/typedInput';
import type { Coupon } from '../storefrontClient';

/** The values of the coupon form, as typed. */
export type CouponForm = Omit<Coupon, 'value' | 'minOrder' | 'maxDiscount' | 'usesEach'> & {
  value: string;
  minOrder: string;
  maxDiscount: string;
  usesEach: string;
};

const typed = (amount: number): string => (amount ? String(amount) : '');

export const couponFormValues = ({
  value,
  minOrder,
  maxDiscount,
  usesEach,
  ...coupon
}: Coupon): CouponForm => ({
  ...coupon,
  value: typed(value),
  minOrder: typed(minOrder),
  maxDiscount: typed(maxDiscount),
  usesEach: String(usesEach || 1),
});

export const NEW_COUPON: Coupon = {
  id: 0,
  code: '',
  type: 'flat',
  value: 0,
  minOrder: 0,
  maxDiscount: 0,
  note: '',
  live: true,
  usesEach: 1,
  isTargeted: false,
  customerIds: [],
};

/** The coupon ready to be saved, or the message that tells what is wrong with the form. */
export function parseCouponForm(form: CouponForm): Coupon | string {
  const isFlat = form.type === 'flat';
  const amountIn = (text: string): number => valueOr(readAmount(text), 0);
  const code = valueOr(readCoupon(form.code), '');
  const value = isFlat ? amountIn(form.value) : valueOr(readPercent(form.value), 0);
  const minOrder = amountIn(form.minOrder);
  const maxDiscount = isFlat ? 0 : amountIn(form.maxDiscount);
  if (!code) return 'Type the coupon code.';
  if (value <= 0) return 'The discount must be more than 0.';
  if (!isFlat && value > 90) return 'A percentage discount above 90% is almost certainly a typo.';
  const usesEach = Math.max(1, valueOr(readWholeNumber(form.usesEach), 1));
  return { ...form, code, value, minOrder, maxDiscount, usesEach };
}

/** A coupon in one line, for example "₹100 off · orders above ₹500". */
export function couponLine({ type, value, minOrder, maxDiscount }: Coupon): string {
  const limit = maxDiscount ? ` up to ${rupees(maxDiscount)}` : '';
  const discount = type === 'flat' ? `${rupees(value)} off` : `${value}% off${limit}`;
  return discount + (minOrder ? ` · orders above ${rupees(minOrder)}` : '');
}
