import { rupees } from '../../foundation/texts/amounts';
import { strictNumber } from '../../foundation/texts/numbers';
import type { Coupon } from '../storefrontClient';

/** A coupon as it is being typed. */
export type CouponForm = Omit<Coupon, 'value' | 'minOrder' | 'maxDiscount' | 'usesEach'> & {
  value: string;
  minOrder: string;
  maxDiscount: string;
  usesEach: string;
};

const typed = (amount: number): string => (amount ? String(amount) : '');

export const formOf = ({ value, minOrder, maxDiscount, usesEach, ...coupon }: Coupon): CouponForm => ({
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

/** The coupon that was typed, or what is wrong with it. An amount that cannot be read is no 0: that would mean no limit. */
export function couponOf(form: CouponForm): Coupon | string {
  const isFlat = form.type === 'flat';
  const code = form.code.trim().toUpperCase();
  const value = strictNumber(form.value) ?? 0;
  const minOrder = strictNumber(form.minOrder);
  const maxDiscount = isFlat ? 0 : strictNumber(form.maxDiscount);
  if (!code) return 'Type the coupon code.';
  if (value <= 0) return 'The discount must be more than 0.';
  if (!isFlat && value > 90) return 'A percentage discount above 90% is almost certainly a typo.';
  if (maxDiscount === null) return 'The maximum discount must be a number.';
  if (minOrder === null) return 'The minimum order must be a number.';
  const usesEach = Math.max(1, strictNumber(form.usesEach) ?? 1);
  return { ...form, code, value, minOrder, maxDiscount, usesEach };
}

/** What a coupon gives, in a line. */
export function couponLine({ type, value, minOrder, maxDiscount }: Coupon): string {
  const limit = maxDiscount ? ` up to ${rupees(maxDiscount)}` : '';
  const discount = type === 'flat' ? `${rupees(value)} off` : `${value}% off${limit}`;
  return discount + (minOrder ? ` · orders above ${rupees(minOrder)}` : '');
}
